/*
 * Holds the texts of a series about leaves, flowers and pots as one constant, typed by `Series`.
 * Wherever people read something, a Chinese string comes first and its English counterpart second.
 * There is no key for the language, so a missing or swapped string would shift the meaning
 * silently.
 */
import type { Series } from '../sampleInspiration'

/**
 * Expert ids needn't be unique to a series: the first one here also stands in `patterns`. Both are
 * bare strings, so a mistyped id isn't noticed where it is written.
 */
export const plants: Series = {
  experts: ['crvexpert0000503', 'crvexpert0000103'],
  dimension: ['剪影', 'Outline'],
  advice: [
    '剪一片叶子，剩下的纸和叶子一样好看。',
    'Cut out a leaf, and the paper that is left is as good as the leaf.',
  ],
  exercise: ['不打草稿，直接用剪刀画。', 'Draw with scissors, without a sketch.'],
  pictures: [
    {
      title: ['四片剪纸', 'Four cut-outs'],
      seen: [
        '同一片叶子换四次底色，就有了四种天气。',
        'One leaf on four grounds, and there are four kinds of weather.',
      ],
      ideas: [
        ['用剪下的和剩下的各做一张', 'Make one of what you cut and one of what is left'],
        ['四张一组的明信片', 'Postcards in fours'],
      ],
    },
    {
      title: ['扇叶', 'Fan palm'],
      seen: [
        '透明的叶片叠在一起，深浅自己就出来了。',
        'Blades lie over each other, and the tones come by themselves.',
      ],
      ideas: [
        ['一把只有叶子的扇子', 'A fan made of leaves alone'],
        ['从一个点长出整页版面', 'Let a whole page grow from one point'],
      ],
    },
    {
      title: ['深色花园', 'Dark garden'],
      seen: ['底色很深，花就不用太艳。', 'On a deep ground, flowers needn’t be loud.'],
      ideas: [
        ['六朵花，六种花瓣数', 'Six flowers, six numbers of petals'],
        ['把团队画成一束花', 'Draw a team as a bunch of flowers'],
      ],
    },
    {
      title: ['窗台仙人掌', 'Cactus on the sill'],
      seen: [
        '圆放在后面，普通的盆栽就有了主角的光环。',
        'A circle behind it makes a plain pot the hero.',
      ],
      ideas: [
        ['给最普通的东西一个光环', 'Give a halo to something ordinary'],
        ['一套浇水提醒的小图标', 'Small icons that say when to water'],
      ],
    },
  ],
}
