/*
 * Supplies one series as plain data: two expert ids, a dimension, advice, an exercise and four
 * pictures with ideas for each. The texts come in pairs, Chinese first and English second, so that
 * position alone tells the language. The object is built once, when the module loads, and nothing
 * here computes or changes it.
 */
import type { Series } from '../sampleInspiration'

/**
 * An entry of `ideas` is itself a pair, so a picture with two ideas holds two arrays of two
 * strings, not four strings in a row.
 */
export const patterns: Series = {
  experts: ['crvexpert0000503', 'crvexpert0000402'],
  dimension: ['重复', 'Repetition'],
  advice: [
    '纹样好不好，看接缝：找不到开头，就成了。',
    'Look at the seams: a pattern works when you can’t find where it begins.',
  ],
  exercise: [
    '放大四倍，再缩小四倍，各看一眼。',
    'Look at it four times larger, then four times smaller.',
  ],
  pictures: [
    {
      title: ['海浪鳞', 'Waves and scales'],
      seen: [
        '偶尔一片橙色，让眼睛有地方歇脚。',
        'An orange scale now and then gives the eye a place to rest.',
      ],
      ideas: [
        ['每二十个重复里放一个例外', 'One exception in every twenty'],
        ['用在包装内侧，打开才看见', 'Print it inside the box, for whoever opens it'],
      ],
    },
    {
      title: ['三色编织', 'Woven in three'],
      seen: [
        '横竖交替，平面就有了厚度。',
        'Across and down in turn, and the flat page gains thickness.',
      ],
      ideas: [
        [
          '把编织的规则写成一句话，让别人接着织',
          'Write the rule in one sentence and let others go on',
        ],
        ['用纸条真的织一遍', 'Weave it for real, with strips of paper'],
      ],
    },
    {
      title: ['落叶格', 'Falling leaves'],
      seen: ['叶子都一样，风向不一样。', 'The leaves are all the same; the wind is not.'],
      ideas: [
        ['让朝向携带信息，比如星期几', 'Let the direction say something, such as the day'],
        ['做成一年的撕页日历', 'A tear-off calendar for a year'],
      ],
    },
    {
      title: ['水磨石', 'Terrazzo'],
      seen: [
        '看似随意，其实每格只有一块石头。',
        'It looks like chance, yet each field holds just one stone.',
      ],
      ideas: [
        ['用剩下的边角料配一套颜色', 'Take the palette from what was left over'],
        ['在一面墙上由密到疏', 'Let it thin out along a wall'],
      ],
    },
  ],
}
