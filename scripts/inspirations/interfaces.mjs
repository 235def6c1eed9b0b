/*
 * Draws four made-up screens and printed pieces, a weather app, a train ticket, a dashboard and a
 * watch, from SVG shapes. They share the palette and the rounded card, on which texts and charts
 * are then placed by fixed coordinates. Order matters, since whatever comes later covers what came
 * before. Each picture is exported with the size that its background fills.
 */
import { circle, el, gradient, group, INK, line, path, rect, text, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, navy, blush, sky, paper, mint, lilac, sage } = INK
const thin = { 'font-weight': 500 }
const card = (x, y, width, height, fill = paper, rx = 26) => rect(x, y, width, height, fill, { rx })

/**
 * The hourly bars stand on y 800, so a bar of 100 starts at 700. Their heights are listed twice,
 * once for the top and once for the height, and both lists must agree. The labels run from 9 to 21
 * in steps of 3.
 */
const weather = [
  el('defs', {}, gradient('air', ['#6fb7d6', '#f6d9b8'])),
  rect(0, 0, 640, 960, '#dfe6ea'),
  card(120, 60, 400, 840, 'url(#air)', 56),
  circle(400, 270, 74, mustard),
  path(
    'M190 372a54 54 0 0 1 54-54 76 76 0 0 1 146 10 46 46 0 0 1 10 92H236a48 48 0 0 1-46-48z',
    paper,
    { opacity: 0.94 },
  ),
  text(320, 560, 150, paper, '21°', { 'text-anchor': 'middle', 'font-weight': 300 }),
  text(320, 606, 24, paper, 'Light wind, dry till evening', { 'text-anchor': 'middle', ...thin }),
  card(152, 660, 336, 190, '#ffffff55', 30),
  times(5, (hour) => [
    rect(
      184 + hour * 62,
      800 - [50, 84, 100, 70, 40][hour],
      22,
      [50, 84, 100, 70, 40][hour],
      paper,
      { rx: 11 },
    ),
    text(195 + hour * 62, 832, 18, paper, 9 + hour * 3, { 'text-anchor': 'middle', ...thin }),
  ]),
]

/**
 * The two coral circles sit on the card's edges, at 110 and 110 + 420, and take the background's
 * colour, so they look like punched notches. The bar widths repeat 2, 8, 6, 4, and the last bar
 * ends near x 493, in line with the texts that end at 494.
 */
const ticket = [
  rect(0, 0, 640, 760, coral),
  group(
    'rotate(-6 320 380)',
    card(110, 90, 420, 580, cream, 30),
    circle(110, 470, 24, coral),
    circle(530, 470, 24, coral),
    line('M146 470H494', ink, 3, { 'stroke-dasharray': '2 12' }),
    text(146, 168, 26, ink, 'NIGHT TRAIN', { 'letter-spacing': 3 }),
    text(146, 300, 96, ink, 'HZ'),
    text(494, 300, 96, ink, 'CD', { 'text-anchor': 'end' }),
    path('M286 262h58l-14-14m14 14l-14 14', 'none', {
      stroke: coral,
      'stroke-width': 7,
      'stroke-linecap': 'round',
    }),
    text(146, 356, 24, ink, '22:40', thin),
    text(494, 356, 24, ink, '08:15', { 'text-anchor': 'end', ...thin }),
    text(146, 420, 24, ink, 'Car 7 · Berth 12', thin),
    times(30, (bar) => rect(146 + bar * 11.7, 530, 2 + ((bar * 7) % 4) * 2, 92, ink)),
  ),
]

/**
 * Shares of a full bar of 110: the 0.9 of day 3 gives a bar 99 high that starts at y 123. The
 * chart reads seven entries.
 */
const DAYS = [0.4, 0.7, 0.55, 0.9, 0.62, 0.3, 0.8]
/**
 * The line over the blue area repeats the area's upper curve, so the two have to be changed
 * together.
 */
const panel = [
  rect(0, 0, 640, 520, '#e7e3f3'),
  card(40, 40, 350, 210),
  card(410, 40, 190, 210, navy),
  card(40, 270, 190, 210, mint),
  card(250, 270, 350, 210),
  text(68, 88, 22, ink, 'This week'),
  times(7, (day) =>
    rect(70 + day * 43, 222 - DAYS[day] * 110, 24, DAYS[day] * 110, day === 3 ? coral : lilac, {
      rx: 8,
    }),
  ),
  circle(505, 134, 56, 'none', { stroke: '#40558a', 'stroke-width': 16 }),
  path('M505 78a56 56 0 1 1-53 74', 'none', {
    stroke: mustard,
    'stroke-width': 16,
    'stroke-linecap': 'round',
  }),
  text(505, 144, 28, paper, '68%', { 'text-anchor': 'middle' }),
  text(68, 372, 66, teal, '+12'),
  text(68, 410, 20, teal, 'new sketches', thin),
  path(
    'M276 430C320 330 360 440 410 370S500 320 574 350V446a10 10 0 0 1-10 10H286a10 10 0 0 1-10-10z',
    sky,
  ),
  line('M276 430C320 330 360 440 410 370S500 320 574 350', navy, 6),
]

/**
 * The 60 marks are one mark turned by 6 degrees at a time, with each fifth one longer and thicker.
 * The two dark hands lie along the straight edges of the blush wedge.
 */
const watch = [
  rect(0, 0, 640, 640, '#22302f'),
  rect(230, -20, 180, 690, sage),
  rect(230, -20, 180, 690, ink, { opacity: 0.1 }),
  circle(320, 320, 206, '#10181a'),
  circle(320, 320, 186, cream),
  times(60, (mark) =>
    group(`rotate(${mark * 6} 320 320)`, rect(318, 144, mark % 5 ? 2 : 5, mark % 5 ? 10 : 22, ink)),
  ),
  path('M320 320V200A120 120 0 0 1 424 380z', blush),
  line('M320 320L320 204', ink, 9),
  line('M320 320L424 380', ink, 9),
  line('M320 350L320 168', coral, 4, { transform: 'rotate(222 320 320)' }),
  circle(320, 320, 11, coral),
]

export const interfaces = [
  [[640, 960], weather],
  [[640, 760], ticket],
  [[640, 520], panel],
  [[640, 640], watch],
]
