/*
 * Supplies titles, remarks and ideas for four pictures of interfaces, along with one piece of
 * advice and one exercise that all four share. The detail route sends the shared texts again with
 * every picture of the kind.
 */
import type { Series } from '../sampleInspiration'

/**
 * The order of the experts matters, not their numbers: 0203 comes first and so speaks about the
 * single picture and its ideas, while 0201 gives the advice and the exercise. The ids are 7, 17,
 * 27 and 37.
 */
export const interfaces: Series = {
  experts: ['crvexpert0000203', 'crvexpert0000201'],
  dimension: ['信息层级', 'Order of reading'],
  advice: [
    '最大的那个数字，应该是用户打开它的原因。',
    'The largest number should be why people opened it.',
  ],
  exercise: ['遮掉一半信息，看看少了什么。', 'Hide half of it and see what you miss.'],
  pictures: [
    {
      title: ['一眼天气', 'Weather at a glance'],
      seen: [
        '先给结论，再给一天的起伏；颜色说出冷暖。',
        'The answer first, then the day’s ups and downs; the colour says warm or cold.',
      ],
      ideas: [
        ['让背景先回答问题', 'Let the background answer first'],
        ['只用一个数字设计一个应用', 'An app with a single number'],
      ],
    },
    {
      title: ['夜车票', 'Night train ticket'],
      seen: ['两个地名最大，其余都让路。', 'The two places are largest, and all else makes way.'],
      ideas: [
        ['设计一张舍不得扔的票', 'A ticket that nobody throws away'],
        ['把等待的时间印在票上', 'Print the time to wait on it'],
      ],
    },
    {
      title: ['本周小结', 'The week in four cards'],
      seen: ['四张卡片各说一句话，彼此不抢。', 'Four cards, one sentence each, and none shouts.'],
      ideas: [
        ['给数据写一句人话', 'Write one plain sentence for each chart'],
        ['每周只留一张卡片', 'Keep one card a week'],
      ],
    },
    {
      title: ['二十分钟', 'Twenty minutes'],
      seen: [
        '时间被涂成一块面积，不用读数也知道还剩多少。',
        'Time is an area, and you know what is left without reading.',
      ],
      ideas: [
        ['把倒计时画成会变小的东西', 'Draw a countdown as something that shrinks'],
        ['给孩子看的时钟', 'A clock for children'],
      ],
    },
  ],
}
