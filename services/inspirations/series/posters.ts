/*
 * Describes four posters and what can be learned from them, as constant data without any logic.
 * The general part, from the experts to the exercise, comes before the pictures, and each picture
 * adds a title, an observation and two ideas. Texts are pairs of Chinese and English, in that
 * order.
 */
import type { Series } from '../sampleInspiration'

/**
 * Some texts state things that can be counted in their picture, such as four colours or sixteen
 * quarter circles. They are written out by hand in both languages, so whoever changes a number has
 * to change it twice.
 */
export const posters: Series = {
  experts: ['crvexpert0000502', 'crvexpert0000501'],
  dimension: ['构图', 'Composition'],
  advice: [
    '一张海报先在三米外说一件事，走近了再说第二件。',
    'A poster says one thing from three metres away, and the second when you come closer.',
  ],
  exercise: [
    '把它缩到邮票大小，看看还剩下什么。',
    'Shrink it to the size of a stamp and see what is left.',
  ],
  pictures: [
    {
      title: ['慢夏天', 'Slow summer'],
      seen: [
        '半圆从大到小，像太阳，也像唱片；整张只用四种颜色。',
        'Half circles from large to small are a sun and a record at once; four colours do it all.',
      ],
      ideas: [
        ['用一个形状重复六次，讲一个季节', 'Tell a season with one shape, six times'],
        ['把标题拉到和图形一样宽', 'Make the title as wide as the drawing'],
      ],
    },
    {
      title: ['十六个四分之一圆', 'Sixteen quarters'],
      seen: [
        '规则只有一条：每格一个四分之一圆。变化全部来自方向。',
        'One rule only: a quarter circle in each field. All the change comes from its turn.',
      ],
      ideas: [
        ['给团队每个人一格，拼成一面墙', 'Give everybody one field, and make a wall of them'],
        ['让网格动起来，做成会变的标志', 'Let the grid move: a mark that changes'],
      ],
    },
    {
      title: ['动起来', 'Move'],
      seen: [
        '斜线给出速度，叠印的圆给出节奏，字被压在最低处。',
        'Slanted bars give speed, overprinted circles a beat, and the word sits as low as it can.',
      ],
      ideas: [
        ['用两种专色叠出第三种', 'Make a third colour of two inks'],
        ['把斜线的角度变成活动的识别', 'Let the angle be the sign of the whole event'],
      ],
    },
    {
      title: ['夜泳', 'Night swim'],
      seen: [
        '月亮安静，水面忙碌；对比让夜晚有了声音。',
        'The moon is still and the water busy; the contrast gives the night a sound.',
      ],
      ideas: [
        ['画十一条线，每条都比上一条细', 'Draw eleven lines, each thinner than the last'],
        ['只在夜里能看清的海报', 'A poster that can only be read at night'],
      ],
    },
  ],
}
