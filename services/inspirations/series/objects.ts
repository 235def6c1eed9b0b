/*
 * Provides the texts for four pictures of things for the home, with the experts who comment on
 * them. The name objects also serves as the key in the list of inspirations, and from there it
 * becomes the start of the file names, such as objects-1.jpg.
 */
import type { Series } from '../sampleInspiration'

/**
 * Both expert codes must exist among the experts, because the detail route reads name and icon
 * from the entry it finds without checking for a miss. The ids here are 2, 12, 22 and 32.
 */
export const objects: Series = {
  experts: ['crvexpert0000401', 'crvexpert0000402'],
  dimension: ['形与手', 'Shape and hand'],
  advice: [
    '先想手从哪里拿起它，再想它好不好看。',
    'Think of where a hand takes hold before you think of looks.',
  ],
  exercise: [
    '用纸板做一个一样大的，放在桌上过一天。',
    'Make one of cardboard in full size and live with it for a day.',
  ],
  pictures: [
    {
      title: ['三只花瓶', 'Three vases'],
      seen: [
        '高、圆、斜，三种性格站在一起才成立。',
        'Tall, round and slanted: three characters that need each other.',
      ],
      ideas: [
        ['设计一组“合不来”的器物', 'A set of things that don’t match'],
        ['只插一枝，也要站得稳', 'Steady even with a single stem'],
      ],
    },
    {
      title: ['一束光', 'A cone of light'],
      seen: [
        '灯罩很小，光画出的形状才是主角。',
        'The shade is small; the shape of its light is what you see.',
      ],
      ideas: [
        ['先画光，再画灯', 'Draw the light first, then the lamp'],
        ['让光的边界变成房间的边界', 'Let the edge of the light be the edge of a room'],
      ],
    },
    {
      title: ['细骨椅', 'Spindle chair'],
      seen: [
        '靠背只有几根线，坐面却很厚：轻与稳各管一半。',
        'The back is a few lines and the seat is thick: lightness and rest in equal parts.',
      ],
      ideas: [
        ['减掉一根，看看还坐不坐得住', 'Take one spindle away and see whether it holds'],
        ['把旧椅子改成一张长凳', 'Turn old chairs into a bench'],
      ],
    },
    {
      title: ['四杯的早晨', 'Four cups'],
      seen: [
        '从正上方看，杯子变成了圆，把手变成了时钟。',
        'From above, cups become circles and handles the hands of a clock.',
      ],
      ideas: [
        ['用杯子的摆法表示“请勿打扰”', 'Let the way a cup lies say “do not disturb”'],
        ['每种饮料一种杯底的颜色', 'A colour at the bottom for each drink'],
      ],
    },
  ],
}
