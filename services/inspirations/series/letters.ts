/*
 * Contains the texts for four pictures of lettering. They take part in the search by substring, in
 * lower case, so their wording decides what a key finds, whichever language the pocket is shown
 * in.
 */
import type { Series } from '../sampleInspiration'

/**
 * The pocket test searches for the Chinese title of the second picture, Overprint, and expects
 * exactly one hit. Those four characters must therefore stay in that picture, id 14, and must not
 * turn up in the searched texts of any other. The ids of this kind are 4, 14, 24 and 34.
 */
export const letters: Series = {
  experts: ['crvexpert0000502', 'crvexpert0000503'],
  dimension: ['字形', 'Letterforms'],
  advice: [
    '字也是图形：先看它围住的白，再看它的黑。',
    'Letters are shapes too: look at the white that they hold before the black.',
  ],
  exercise: ['遮住一半，看看还能不能读出来。', 'Cover half of it and see whether it still reads.'],
  pictures: [
    {
      title: ['一个“和”字', 'One ampersand'],
      seen: [
        '衬线的粗细变化撑满画面，不需要别的装饰。',
        'The thick and thin of one sign fill the page; nothing else is needed.',
      ],
      ideas: [
        ['为两个人的工作室做一个连接符', 'A joining sign for a studio of two'],
        ['把它裁到只剩曲线', 'Crop it until only curves are left'],
      ],
    },
    {
      title: ['叠印字母', 'Overprint'],
      seen: [
        '三个字母互相让出位置，重叠处自己长出了颜色。',
        'Three letters make room for each other, and colours grow where they meet.',
      ],
      ideas: [
        ['用重叠表示合作', 'Let overlaps stand for working together'],
        ['印一套只差一种颜色的信纸', 'Letter paper in sets that differ by one ink'],
      ],
    },
    {
      title: ['永字八法', 'Eight strokes'],
      seen: [
        '米字格没有被擦掉，练习的痕迹成了画面的骨架。',
        'The practice grid was left in, and holds the picture together.',
      ],
      ideas: [
        ['把草稿线留在成品里', 'Leave the construction lines in the finished piece'],
        ['一笔一课，做八张教学卡', 'Eight teaching cards, a stroke on each'],
      ],
    },
    {
      title: ['圆的家族', 'The round family'],
      seen: [
        '九个字母共用一个圆，差别只在一根竖线。',
        'Nine letters share one circle; a single stem tells them apart.',
      ],
      ideas: [
        ['从一个部件造出一套字', 'Build a whole alphabet from one part'],
        ['把不同的那个字母染成主色', 'Give the odd one out the main colour'],
      ],
    },
  ],
}
