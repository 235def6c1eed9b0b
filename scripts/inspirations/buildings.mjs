/*
 * Composes four pictures of buildings from SVG shapes, using one palette and the shared shape
 * helpers. Shapes listed later are painted over earlier ones, so each picture starts with its
 * background. The list at the end pairs each picture with its size, and drawInspirations.mjs
 * numbers the files by that order.
 */
import { circle, el, gradient, group, INK, path, rect, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, navy, blush, sky, rust, plum, sand, lilac, paper } = INK
const arch = (x, y, width, height, fill) =>
  path(
    `M${x} ${y + height}V${y + width / 2}a${width / 2} ${width / 2} 0 0 1 ${width} 0V${y + height}z`,
    fill,
  )

const arches = [
  el('defs', {}, gradient('wall', ['#f0a07e', rust], 80)),
  rect(0, 0, 640, 900, sky),
  path('M90 900V150H640V900z', 'url(#wall)'),
  times(3, (row) =>
    times(3, (column) => {
      // The inner arch shares the right and bottom edges of the outer one: 140 + 118 and 166 + 92
      // both give 258. The strip left free on the left and top looks like the depth of the wall.
      const [x, y] = [140 + column * 164, 210 + row * 236]
      return [arch(x, y, 118, 186, plum), arch(x + 26, y + 20, 92, 166, '#8c3d34')]
    }),
  ),
  path('M90 150H640V126H76z', cream),
  circle(60, 96, 34, paper),
]

const stairs = [
  el('defs', {}, gradient('light', [cream, blush], 40)),
  rect(0, 0, 640, 800, 'url(#light)'),
  times(9, (step) => {
    // Steps climb to the right, from y 720 for the first to y 144 for the ninth, and each slab
    // runs on to the right edge.
    const [x, y] = [step * 66, 720 - step * 72]
    return [
      path(`M${x} ${y}H640V${y + 72}H${x}z`, step % 2 ? coral : '#f08a6f'),
      path(`M${x} ${y}h66l-20 72h-46z`, plum, { opacity: 0.28 }),
    ]
  }),
  circle(150, 190, 74, mustard),
]

/**
 * Picked by a remainder of 7, which must stay the length of this list.
 */
const WINDOWS = [mustard, navy, navy, cream, navy, mustard, navy]
const evening = [
  el('defs', {}, gradient('dusk', ['#1b2550', '#5a4a86', '#e78a6d'])),
  rect(0, 0, 640, 860, 'url(#dusk)'),
  [
    [20, 380, 150],
    [150, 240, 130],
    [300, 330, 170],
    [450, 160, 150],
  ].map(([x, top, width], house) => [
    rect(x, top, width, 860 - top, ['#141c3d', '#1a2449', '#10173a', '#1e2a55'][house]),
    times(Math.floor((840 - top) / 46), (row) =>
      times(Math.floor((width - 20) / 34), (column) =>
        rect(
          x + 16 + column * 34,
          top + 24 + row * 46,
          18,
          26,
          WINDOWS[(row * 3 + column * 5 + house) % 7],
          { opacity: 0.92 },
        ),
      ),
    ),
  ]),
]

/**
 * The flip maps y to 904 - y, a mirror at 452, where the lower slab ends. The feet of the columns
 * at 420 so reappear at 484.
 */
const pavilion = [
  rect(0, 0, 640, 520, '#dfe9df'),
  circle(500, 130, 56, coral),
  path('M60 250Q320 90 580 250L610 274H30z', teal),
  path('M100 250Q320 130 540 250', 'none', { stroke: cream, 'stroke-width': 4 }),
  times(7, (column) => rect(84 + column * 76, 274, 14, 146, ink)),
  rect(40, 420, 560, 16, sand),
  rect(20, 436, 600, 16, '#c9ae80'),
  group(
    'translate(0 904) scale(1 -1)',
    el(
      'g',
      { opacity: 0.2 },
      path('M60 250Q320 90 580 250L610 274H30z', teal),
      times(7, (column) => rect(84 + column * 76, 274, 14, 146, ink)),
    ),
  ),
  times(4, (ripple) => rect(90 + ripple * 60, 468 + ripple * 13, 300 - ripple * 30, 2, lilac)),
]

export const buildings = [
  [[640, 900], arches],
  [[640, 800], stairs],
  [[640, 860], evening],
  [[640, 520], pavilion],
]
