/*
 * Describes four landscapes for the pocket and says which two experts comment on them. Title,
 * remark, ideas and dimension are searched in both languages; the advice and the exercise are not,
 * so a word that stands only there finds nothing.
 */
import type { Series } from '../sampleInspiration'

/**
 * A search for depth matches the dimension and so finds all four of these, ids 3, 13, 23 and 33.
 * Expert 0301 looks at each picture here, but in the light series the same expert speaks about the
 * kind.
 */
export const landscapes: Series = {
  experts: ['crvexpert0000301', 'crvexpert0000603'],
  dimension: ['层次', 'Depth'],
  advice: [
    '远处淡、近处深，五层就够走很远。',
    'Pale far off and dark close by: five layers take you a long way.',
  ],
  exercise: [
    '眯起眼睛，只数深浅，不看颜色。',
    'Half close your eyes and count the tones, not the colours.',
  ],
  pictures: [
    {
      title: ['晨雾', 'Morning mist'],
      seen: [
        '同一种绿，加一点白就退后一座山。',
        'One green; a little white in it, and a hill steps back.',
      ],
      ideas: [
        ['用五层灰绿做一套界面底色', 'Five grey greens as the grounds of an interface'],
        ['把远近变成重要与不重要', 'Let near and far be urgent and not'],
      ],
    },
    {
      title: ['正午的沙丘', 'Dunes at noon'],
      seen: [
        '曲线很软，颜色很热，三只鸟给出尺度。',
        'Soft lines, hot colours, and three birds that give the scale.',
      ],
      ideas: [
        ['在空的画面里放一个很小的东西', 'Put one very small thing into an empty picture'],
        ['用一条曲线贯穿整本册子', 'Run one curve through a whole booklet'],
      ],
    },
    {
      title: ['一片帆', 'One sail'],
      seen: [
        '水面的碎光由密到疏，把船推到最亮的地方。',
        'The glints grow sparse and push the boat to where it is brightest.',
      ],
      ideas: [
        ['用短线画出安静', 'Draw silence with short lines'],
        ['给加载的等待一片水面', 'A sheet of water for a page that loads'],
      ],
    },
    {
      title: ['梯田', 'Terraced fields'],
      seen: ['一条条色带像被子，树是针脚。', 'The strips are a quilt, and the trees its stitches.'],
      ideas: [
        ['把一年的数据种成田', 'Plant a year’s data as fields'],
        ['请邻居各认领一条', 'Let each neighbour look after a strip'],
      ],
    },
  ],
}
