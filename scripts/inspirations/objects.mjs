/*
 * Draws four still lifes, vases, a lamp, a chair and cups on saucers, from flat SVG shapes. Depth
 * comes from gradients, faint shadows and the order of painting: ground first, then shadows, then
 * the things that stand on them. Gradients are defined inside the picture that uses them and are
 * found by id, so an id and its url have to change together.
 */
import { circle, el, group, INK, line, path, rect, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, navy, blush, sage, sand, rust, plum, paper, moss } = INK
/**
 * The centre belongs at the foot of the object, so that half of the shadow shows in front of it.
 */
const shadow = (x, y, rx, ry = 16) =>
  el('ellipse', { cx: x, cy: y, rx, ry, fill: ink, opacity: 0.16 })
/** Light from the left, so that a flat shape looks round. */
const round = (id, light, dark) =>
  el(
    'linearGradient',
    { id },
    el('stop', { offset: 0, 'stop-color': light }),
    el('stop', { offset: 1, 'stop-color': dark }),
  )

/**
 * Each shadow lies at the height where its vase ends: 650, 670 and 640. The leaves are one path
 * drawn at the origin, then turned and moved to a point on the stem.
 */
const vases = [
  el(
    'defs',
    {},
    round('clay', '#e58a64', rust),
    round('milk', '#fffaf0', '#d9c9ad'),
    round('sea', '#4fa39a', teal),
  ),
  rect(0, 0, 640, 760, '#ead9c4'),
  rect(0, 590, 640, 170, '#dcc3a4'),
  shadow(190, 650, 120),
  shadow(380, 670, 100),
  shadow(520, 640, 80),
  path(
    'M150 250h70c0 80 80 120 80 220 0 100-50 180-115 180S70 570 70 470c0-100 80-140 80-220z',
    'url(#clay)',
  ),
  path(
    'M350 380h52c-6 60 66 80 66 170 0 70-40 120-92 120s-92-50-92-120c0-90 72-110 66-170z',
    'url(#milk)',
  ),
  path('M490 470h56l34 170H456z', 'url(#sea)'),
  line('M186 250C180 160 240 130 250 60', moss, 5),
  [
    [250, 62, 20],
    [226, 124, -30],
    [206, 170, 40],
  ].map(([x, y, turn]) =>
    group(
      `translate(${x} ${y}) rotate(${turn})`,
      path('M0 0C30-26 60-20 76 0 56 20 28 22 0 0z', sage),
    ),
  ),
]

/**
 * The cone of light runs down to 860, but the floor is painted last and hides it from 770 on.
 */
const lamp = [
  el(
    'defs',
    {},
    el(
      'radialGradient',
      { id: 'glow', cx: 0.5, cy: 0.36, r: 0.6 },
      el('stop', { offset: 0, 'stop-color': '#ffe2a4' }),
      el('stop', { offset: 1, 'stop-color': '#36587a' }),
    ),
  ),
  rect(0, 0, 640, 860, 'url(#glow)'),
  path('M320 0V190', 'none', { stroke: ink, 'stroke-width': 4 }),
  path('M170 400a150 150 0 0 1 300 0z', coral),
  path('M170 400H470L560 860H80z', '#fff2c9', { opacity: 0.32 }),
  el('ellipse', { cx: 320, cy: 400, rx: 150, ry: 20, fill: '#fff6d8' }),
  rect(296, 190, 48, 62, ink, { rx: 10 }),
  rect(0, 770, 640, 90, '#24405c'),
]

/**
 * The rods draw together towards the seat: the last goes from x 422 at the top to 412 below. They
 * end at 384, just inside the seat that starts at 380, so no gap shows.
 */
const chair = [
  rect(0, 0, 640, 700, mustard),
  rect(0, 560, 640, 140, '#d99a2b'),
  shadow(330, 618, 190, 18),
  line('M214 420L176 614M436 420L482 614M250 430L262 590M400 430L396 590', plum, 13),
  path(
    'M180 380h300c16 0 22 20 12 34-10 16-26 20-46 20H214c-20 0-36-6-44-20-8-16-4-34 10-34z',
    plum,
  ),
  path('M196 120c90-36 190-36 270 0 20 90 16 180-10 262H208C182 300 178 210 196 120z', 'none', {
    stroke: plum,
    'stroke-width': 14,
  }),
  times(5, (rod) => line(`M${238 + rod * 46} 108L${248 + rod * 41} 384`, plum, 8)),
]

/**
 * The handle starts 48 from the centre, under the cup of radius 62 that is painted after it, and
 * ends at 106, the saucer's edge. The index turns it by 75 degrees per cup and also picks the
 * drink.
 */
const cups = [
  rect(0, 0, 640, 560, '#cfdcd2'),
  [
    [150, 170, coral],
    [400, 130, navy],
    [240, 390, cream],
    [510, 380, teal],
  ].map(([x, y, colour], index) => [
    circle(x + 14, y + 18, 108, ink, { opacity: 0.12 }),
    circle(x, y, 106, paper),
    group(`rotate(${index * 75} ${x} ${y})`, rect(x + 48, y - 12, 58, 24, colour, { rx: 12 })),
    circle(x, y, 62, colour),
    circle(x, y, 50, ['#6b3a22', '#a9c77f', '#7a452a', '#d9a05b'][index]),
    path(`M${x - 34} ${y - 14}a38 38 0 0 1 34-24`, 'none', {
      stroke: paper,
      'stroke-width': 4,
      opacity: 0.5,
    }),
  ]),
  line('M30 520l90-60', sand, 12),
  rect(0, 0, 640, 560, blush, { opacity: 0.05 }),
]

export const objects = [
  [[640, 760], vases],
  [[640, 860], lamp],
  [[640, 700], chair],
  [[640, 560], cups],
]
