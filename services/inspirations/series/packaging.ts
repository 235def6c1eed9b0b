/*
 * Carries the texts for four pictures of packaging, one entry per picture, plus what is said of
 * the kind as a whole. Nothing here is computed; ids, files and addresses are derived elsewhere
 * from the order.
 */
import type { Series } from '../sampleInspiration'

/**
 * Exactly the first four pictures are used, so a fifth would never appear, and these get the ids
 * 9, 19, 29 and 39. Expert 0402 comes second here as in the objects series, but with this kind's
 * own advice and exercise.
 */
export const packaging: Series = {
  experts: ['crvexpert0000501', 'crvexpert0000402'],
  dimension: ['货架', 'On the shelf'],
  advice: [
    '包装要在一秒里说清是什么、给谁。',
    'In one second a pack says what it is and for whom.',
  ],
  exercise: [
    '把它放在三个竞争者中间，退后两米。',
    'Put it between three others and take two steps back.',
  ],
  pictures: [
    {
      title: ['乌龙茶罐', 'Oolong tin'],
      seen: ['同心圆像茶汤，也像靶心。', 'The rings are tea in a cup, and a target.'],
      ideas: [
        ['喝完以后罐子能做什么', 'What the tin is for when the tea is gone'],
        ['用圈数表示焙火', 'As many rings as it was roasted'],
      ],
    },
    {
      title: ['燕麦奶', 'Oat milk'],
      seen: ['一道波浪分开了包装和海。', 'One wave parts the carton from the sea.'],
      ideas: [
        ['把四面连成一张长画', 'Four sides as one long picture'],
        ['倒空时才看见的一句话', 'A sentence that shows when it is empty'],
      ],
    },
    {
      title: ['四块香皂', 'Four soaps'],
      seen: [
        '颜色就是气味，名字只有一个词。',
        'The colour is the scent, and the name a single word.',
      ],
      ideas: [
        ['闭上眼睛也能分清的包装', 'Packs that you can tell apart with closed eyes'],
        ['用一张纸包好，不用胶水', 'Wrapped in one sheet, without glue'],
      ],
    },
    {
      title: ['清晨面包袋', 'Morning bread'],
      seen: ['锯齿的袋口让人想起撕开的声音。', 'The jagged edge lets you hear the paper tear.'],
      ideas: [
        ['给昨天的面包另一种袋子', 'Another bag for yesterday’s bread'],
        ['袋子拆开是一张桌布', 'The bag unfolds to a place mat'],
      ],
    },
  ],
}
