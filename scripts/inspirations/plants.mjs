/*
 * Draws four plant pictures as nested lists of SVG strings, each paired with its size. Leaves,
 * blades and petals are drawn once around the origin, and groups then move and turn the copies
 * into place. Painting follows list order, so the parts that cover joints, such as the hub of the
 * fan and the centres of the flowers, come after what they cover.
 */
import { circle, group, INK, line, over, path, rect, times } from './shapes.mjs'

const { cream, coral, mustard, teal, blush, sage, moss, plum, paper, lilac, rust, navy } = INK

/**
 * Four panels of 320 by 430 fill the picture, and each plant stands at the middle of one. A side
 * of -1 or 1 mirrors a leaf across the stem, and each further pair sits higher up.
 */
const cutOuts = [
  [
    [0, 0, 320, 430, coral],
    [320, 0, 320, 430, mustard],
    [0, 430, 320, 430, navy],
    [320, 430, 320, 430, blush],
  ].map((one) => rect(...one)),
  [
    [160, 215, cream],
    [480, 215, teal],
    [160, 645, coral],
    [480, 645, moss],
  ].map(([x, y, colour], index) =>
    group(
      `translate(${x} ${y}) rotate(${[12, -16, -10, 20][index]})`,
      times(5, (pair) =>
        [-1, 1].map((side) =>
          path(
            `M0 ${130 - pair * 58}C${side * 50} ${130 - pair * 58} ${side * 128} ${70 - pair * 50} ${side * 96} ${40 - pair * 46}C${side * 80} ${84 - pair * 50} ${side * 20} ${92 - pair * 58} 0 ${104 - pair * 58}z`,
            colour,
          ),
        ),
      ),
      line('M0 170V-150', colour, 16),
    ),
  ),
]

/**
 * The blades turn about (320, 650) from -84 to 84 degrees in steps of 12. They darken where they
 * overlap; the hub stays outside the blending and hides the point where they meet.
 */
const fan = [
  rect(0, 0, 640, 720, '#e9efe2'),
  over(
    times(15, (blade) =>
      group(
        `translate(320 650) rotate(${-84 + blade * 12})`,
        path('M-4 0C-40-220-26-420 0-520C26-420 40-220 4 0z', [moss, teal, sage][blade % 3], {
          opacity: 0.72,
        }),
      ),
    ),
  ),
  circle(320, 650, 22, rust),
]

/**
 * Petals per flower, spread evenly over the circle: 8 of them stand 45 degrees apart.
 */
const PETALS = [8, 12, 10, 7, 9, 12]
const meadow = [
  rect(0, 0, 640, 860, plum),
  times(6, (flower) => {
    // Places, colours, sizes and petal counts are all looked up by the flower's index, so a
    // seventh flower needs an entry in each list. Stems lean towards the middle: one from x 120
    // ends at 260, below the lower edge.
    const [x, y] = [
      [120, 230],
      [330, 150],
      [520, 300],
      [210, 430],
      [420, 500],
      [560, 620],
    ][flower]
    const colour = [coral, mustard, lilac, blush, cream, coral][flower]
    const size = [74, 92, 70, 60, 96, 54][flower]
    return [
      line(
        `M${x} ${y}C${x} ${y + 240} ${320 + (x - 320) * 0.5} 700 ${320 + (x - 320) * 0.3} 880`,
        sage,
        7,
      ),
      times(PETALS[flower], (petal) =>
        group(
          `translate(${x} ${y}) rotate(${(petal * 360) / PETALS[flower]})`,
          path(
            `M0 0C${size * 0.34} ${-size * 0.4} ${size * 0.26} ${-size} 0 ${-size}C${-size * 0.26} ${-size} ${-size * 0.34} ${-size * 0.4} 0 0z`,
            colour,
          ),
        ),
      ),
      circle(x, y, size * 0.24, flower % 2 ? rust : paper),
    ]
  }),
]

/**
 * The pot is painted after the plant and covers its foot. Dashes of 2 with round caps make the
 * ribs look dotted.
 */
const cactus = [
  rect(0, 0, 640, 640, blush),
  circle(320, 300, 220, coral),
  path('M262 520V210a58 58 0 0 1 116 0v310z', moss),
  path(
    'M262 400h-40a46 46 0 0 1-46-46v-70a24 24 0 0 1 48 0v60h38zM378 360h36v-84a24 24 0 0 1 48 0v90a44 44 0 0 1-44 44h-40z',
    moss,
  ),
  times(3, (rib) => line(`M${290 + rib * 30} 196V512`, sage, 4, { 'stroke-dasharray': '2 16' })),
  path('M216 512H424L400 626H240z', rust),
  rect(204, 500, 232, 30, '#8e3a22', { rx: 6 }),
  circle(320, 146, 18, mustard),
]

export const plants = [
  [[640, 860], cutOuts],
  [[640, 720], fan],
  [[640, 860], meadow],
  [[640, 640], cactus],
]
