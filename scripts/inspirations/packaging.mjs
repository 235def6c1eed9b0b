/*
 * Draws a tea box, a milk carton, bars of soap and a bag of bread as nested lists of SVG strings.
 * List order is painting order: a background that fills the picture comes first, then the package
 * over its shadow, then its print. The exported list pairs each drawing with its width and height.
 */
import { circle, el, group, INK, path, rect, text, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, navy, blush, sage, paper, rust, mint, plum, sand } = INK
/**
 * Makes the x of a text its centre, such as 325 on the carton that spans 180 to 470.
 */
const middle = { 'text-anchor': 'middle' }
const shadow = (x, y, rx) => el('ellipse', { cx: x, cy: y, rx, ry: 15, fill: ink, opacity: 0.18 })
/** The dark side of something round or folded. */
const shade = (x, y, width, height) => rect(x, y, width, height, ink, { opacity: 0.1 })

/**
 * The rings shrink from radius 100 to 20 and have to be painted largest first, or the big one
 * would hide the others.
 */
const tea = [
  rect(0, 0, 640, 760, sage),
  shadow(320, 664, 190),
  rect(170, 190, 300, 470, cream, { rx: 12 }),
  rect(162, 140, 316, 84, teal, { rx: 12 }),
  times(5, (ring) => circle(320, 400, 100 - ring * 20, [teal, mustard, coral, cream, teal][ring])),
  text(320, 566, 46, teal, 'OOLONG', { ...middle, 'letter-spacing': 4 }),
  text(320, 604, 20, teal, 'half roasted · 80 g', { ...middle, 'font-weight': 500 }),
  shade(400, 140, 78, 520),
]

const milk = [
  rect(0, 0, 640, 820, '#f3b8a4'),
  shadow(330, 724, 180),
  path('M180 300L240 180H430L470 300V720H180z', paper),
  path('M240 180H430V130H240z', navy),
  path('M180 300L240 180L300 300z', '#dcd3c4'),
  path('M180 470Q250 410 325 470T470 470V720H180z', navy),
  circle(390, 380, 34, mustard),
  text(325, 620, 62, paper, 'oat', middle),
  text(325, 662, 22, paper, 'barista · 1 l', { ...middle, 'font-weight': 500 }),
  shade(408, 300, 62, 420),
]

/**
 * The angles belong to the rows by index, so a fifth bar needs a fifth angle. A label starts at x
 * + 34 and is 142 wide, which puts its middle at x + 105, where the name is centred.
 */
const soap = [
  rect(0, 0, 640, 560, '#efe2cb'),
  [
    [70, 90, coral, 'FIG'],
    [330, 60, teal, 'SALT'],
    [110, 310, mustard, 'HAY'],
    [370, 290, plum, 'PLUM'],
  ].map(([x, y, colour, name], index) =>
    group(
      `rotate(${[-8, 6, 5, -7][index]} ${x + 100} ${y + 70})`,
      rect(x + 10, y + 14, 210, 150, ink, { rx: 14, opacity: 0.14 }),
      rect(x, y, 210, 150, colour, { rx: 14 }),
      times(6, (stripe) => rect(x + 12 + stripe * 33, y, 12, 150, paper, { opacity: 0.14 })),
      rect(x + 34, y + 46, 142, 58, paper, { rx: 6 }),
      text(x + 105, y + 87, 32, colour, name, { ...middle, 'letter-spacing': 3 }),
    ),
  ),
]

/**
 * The cuts are open curves at x 268, 308 and 348; their fill is 'none' so that only the stroke
 * shows.
 */
const bread = [
  rect(0, 0, 640, 800, mint),
  shadow(320, 712, 200),
  path(
    'M160 190l20-18 20 18 20-18 20 18 20-18 20 18 20-18 20 18 20-18 20 18 20-18 20 18 20-18 20 18 20-18 20 18V710H160z',
    sand,
  ),
  path('M160 190h60L190 710H160z', ink, { opacity: 0.07 }),
  path('M230 520c-40-90 10-170 90-170s130 80 90 170z', rust),
  times(3, (cut) =>
    path(`M${268 + cut * 40} 400q22 30 8 78`, 'none', {
      stroke: cream,
      'stroke-width': 9,
      'stroke-linecap': 'round',
    }),
  ),
  text(320, 608, 50, rust, 'MORNING', middle),
  text(320, 650, 24, rust, 'baked at five', { ...middle, 'font-weight': 500 }),
  circle(470, 240, 38, coral),
  text(470, 249, 24, blush, 'No.2', middle),
]

/**
 * Each size repeats that of the drawing's background rectangle, so change both together.
 */
export const packaging = [
  [[640, 760], tea],
  [[640, 820], milk],
  [[640, 560], soap],
  [[640, 800], bread],
]
