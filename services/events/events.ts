/*
 * Holds the events that eventRoutes.ts shows, as plain data. The order carries meaning: an event's
 * place plus one is its number in addresses, the place also shapes its cover, and the front of the
 * list becomes the banners. Putting an event in the middle therefore renumbers those behind it,
 * while adding one at the end disturbs nothing. Dates are kept as distances from today, so the
 * list doesn't grow old.
 */
import type { InBoth } from '../experts/sampleExpert'

/**
 * Has no id of its own, since the routes take the number from the place in EVENTS.
 */
export interface SampleEvent {
  /**
   * Chinese first, English second; the routes pick by that position. Banners draw it as one
   * unwrapped line of SVG text, so it should stay short.
   */
  title: InBoth
  /**
   * Plain text, shown as the description in lists and as the paragraph on the event's page, where
   * it is escaped.
   */
  text: InBoth
  /** Days from today. */
  from: number
  /**
   * Equal to from for an event of a single day, which the lists then report with end_at 0. With
   * from 3 and to 10 the end lies seven days after the start.
   */
  to: number
  /**
   * Goes as it is into an SVG fill and a CSS border, so it must be a colour that both understand.
   */
  colour: string
}

/** All of them invented; the first three also stand at the top of the page. */
export const EVENTS: SampleEvent[] = [
  {
    title: ['二十分钟海报周', 'Twenty-minute poster week'],
    text: [
      '每天一个题目，二十分钟，一张海报。周末把七张贴成一面墙，互相留言。',
      'One theme a day, twenty minutes, one poster. At the weekend seven of them make a wall for everybody’s notes.',
    ],
    from: 3,
    to: 10,
    colour: '#ef7d57',
  },
  {
    title: ['社区微更新开放日', 'Open day for small spaces'],
    text: [
      '带一张你家楼下角落的照片来，和空间设计师一起想一个三天就能试的改法。',
      'Bring a photo of the corner downstairs, and find with a designer of spaces a change that can be tried in three days.',
    ],
    from: 12,
    to: 12,
    colour: '#6b8430',
  },
  {
    title: ['AI 共创夜：会呼吸的图案', 'Co-creation night: patterns that breathe'],
    text: [
      '从一段声音出发，用生成工具和剪刀一起做图案。不需要会编程。',
      'Starts from a sound, and makes patterns with generators and scissors. No programming needed.',
    ],
    from: 18,
    to: 18,
    colour: '#7a4bc4',
  },
  {
    title: ['作品集门诊', 'Portfolio clinic'],
    text: [
      '十五分钟一位，编辑帮你删掉两个项目，留下最想讲的那一个。',
      'Fifteen minutes each: an editor cuts two projects and keeps the one that you most want to tell.',
    ],
    from: 5,
    to: 26,
    colour: '#c2405b',
  },
  {
    title: ['可用性测试马拉松', 'Usability marathon'],
    text: [
      '八个原型、八张桌子，每人既是测试者也是被测试者。',
      'Eight prototypes on eight tables; everybody tests and is tested.',
    ],
    from: 21,
    to: 22,
    colour: '#3566c8',
  },
  {
    title: ['材料交换市集', 'Material swap'],
    text: [
      '带来用剩的纸、布和木头，换走别人的。现场有一台缝纫机和两位工艺设计师。',
      'Bring left-over paper, cloth and wood, and take home somebody else’s. There is a sewing machine and two makers.',
    ],
    from: 28,
    to: 28,
    colour: '#b8622b',
  },
  {
    title: ['字体散步', 'A walk among letters'],
    text: [
      '沿老街走两公里，收集招牌上的字，回来拼成一张字体地图。',
      'Two kilometres along old streets, collecting letters from signs; back inside they become a map.',
    ],
    from: 33,
    to: 33,
    colour: '#35384a',
  },
  {
    title: ['设计课备课工作坊', 'Workshop for design teachers'],
    text: [
      '带一门旧课来，改成每周都有作品的新课。适合中学和大学老师。',
      'Bring an old course and leave with one in which something is made every week. For school and university teachers.',
    ],
    from: 40,
    to: 41,
    colour: '#b07d12',
  },
  {
    title: ['无障碍一日体验', 'A day with other senses'],
    text: [
      '用一只手、闭着眼、听不见声音地完成日常小事，再回来改自己的设计。',
      'Do everyday things with one hand, eyes shut or without sound; then change your own design.',
    ],
    from: 47,
    to: 47,
    colour: '#2f8f6b',
  },
  {
    title: ['未来物件展', 'Objects from the future'],
    text: [
      '一百件来自未来的票据、菜单和说明书，正在征集中。',
      'A hundred tickets, menus and manuals from the future; entries are welcome.',
    ],
    from: 60,
    to: 90,
    colour: '#21808d',
  },
]
