/*
 * Holds the words for four pictures of buildings, as plain data that the list of inspirations
 * numbers and the image routes read. Each text is a pair with Chinese at index 0 and English at
 * index 1, and the pocket's language picks the index.
 */
import type { Series } from '../sampleInspiration'

/**
 * A picture's place in the array ties it to its image: the third, Eight in the evening, is shown
 * with buildings-3.jpg. As the fifth kind of ten, these get the ids 5, 15, 25 and 35.
 */
export const buildings: Series = {
  experts: ['crvexpert0000601', 'crvexpert0000602'],
  dimension: ['光影', 'Light and shade'],
  advice: [
    '建筑的表情来自阴影。先定太阳在哪儿。',
    'A building’s face is made of shadow. Decide first where the sun stands.',
  ],
  exercise: [
    '早上、中午、傍晚各拍一张。',
    'Take one photo each in the morning, at noon and at dusk.',
  ],
  pictures: [
    {
      title: ['红墙九拱', 'Nine arches'],
      seen: [
        '每个拱里都藏着第二个拱，墙一下子有了厚度。',
        'A second arch hides in each, and the wall is thick at once.',
      ],
      ideas: [
        ['把一扇窗变成一个座位', 'Make a seat of a window'],
        ['用同一个拱做门、书架和标志', 'One arch for a door, a shelf and a mark'],
      ],
    },
    {
      title: ['上行的台阶', 'Going up'],
      seen: ['只有台阶和太阳，方向感就够了。', 'Steps and a sun, and you know which way to go.'],
      ideas: [
        ['在台阶上写一个慢慢读完的故事', 'A story on the steps, read as slowly as you climb'],
        ['给每一级不同的坐法', 'A different way to sit on each step'],
      ],
    },
    {
      title: ['晚上八点', 'Eight in the evening'],
      seen: [
        '亮着的窗不多，每一盏都像一个人。',
        'Few windows are lit, and each seems to be somebody.',
      ],
      ideas: [
        ['用窗户做一块公共屏幕', 'Use the windows as a public display'],
        ['画出一栋楼的一天', 'Draw one day of a building'],
      ],
    },
    {
      title: ['水边的亭子', 'Pavilion by the water'],
      seen: ['屋顶是一条弧，剩下的交给倒影。', 'The roof is one curve; the water does the rest.'],
      ideas: [
        ['设计一个只为发呆的地方', 'A place made for doing nothing'],
        ['三天就能搭起来，也能拆走', 'Up in three days, and gone as quickly'],
      ],
    },
  ],
}
