/*
 * Gives the words for four pictures about colour, the last kind in the list of inspirations. In an
 * unfiltered list with pages of ten, one of them therefore closes each of the four pages.
 */
import type { Series } from '../sampleInspiration'

/**
 * The ids are 10, 20, 30 and 40, so Sliced sunset is the last picture of all. A kind added after
 * this one would take id 11 and move every picture from the second round on.
 */
export const light: Series = {
  experts: ['crvexpert0000302', 'crvexpert0000301'],
  dimension: ['颜色', 'Colour'],
  advice: [
    '颜色没有好坏，只有邻居合不合适。',
    'No colour is good or bad; it has the right neighbours or the wrong ones.',
  ],
  exercise: ['换掉其中一种，看看气氛怎么变。', 'Change one of them and watch the mood turn.'],
  pictures: [
    {
      title: ['五片玻璃', 'Five panes'],
      seen: ['重叠的地方比原来的颜色更有意思。', 'Where they overlap it is better than either.'],
      ideas: [
        ['只用重叠处的颜色做一套配色', 'A palette of overlaps alone'],
        ['用透明度表示把握有多大', 'Let transparency say how sure you are'],
      ],
    },
    {
      title: ['纸的褶皱', 'Folded paper'],
      seen: [
        '没有阴影，只有深浅，平面就折了起来。',
        'No shadow, only light and dark, and the page folds.',
      ],
      ideas: [
        ['折一张纸，照着它配色', 'Fold a sheet and take the colours from it'],
        ['用折痕代替分割线', 'Folds in place of rules'],
      ],
    },
    {
      title: ['色卡扇', 'A fan of swatches'],
      seen: [
        '从冷到暖排开，缺的那一种自己会跳出来。',
        'Laid out from cold to warm, the missing one shows itself.',
      ],
      ideas: [
        ['为你的城市做十种颜色', 'Ten colours for your town'],
        ['给每种颜色起一个真实的名字', 'Name each after something real'],
      ],
    },
    {
      title: ['落日切片', 'Sliced sunset'],
      seen: ['太阳被切成条，时间就看得见了。', 'Cut into strips, the sun shows the time passing.'],
      ideas: [
        ['用横线表示正在消失的东西', 'Let lines stand for what is going away'],
        ['一天换一次的背景', 'A background that changes once a day'],
      ],
    },
  ],
}
