/*
 * Draws four studies of colour and light: overlapping discs, folded strips, a fan of swatches and
 * a sun over the horizon. Most of each picture comes from one shape repeated with shifted places,
 * angles or colours, so the counts and the lists of colours belong together.
 */
import { circle, el, gradient, group, INK, over, path, rect, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, navy, blush, sky, paper, lilac, plum, rust, mint } = INK

const glass = [
  rect(0, 0, 640, 640, paper),
  over(
    [
      [220, 230, coral],
      [400, 210, mustard],
      [300, 370, sky],
      [450, 420, lilac],
      [180, 450, mint],
    ].map(([x, y, colour]) => circle(x, y, 150, colour)),
  ),
]

/**
 * The strips meet at the bottom, broad and narrow in turn: strip 0 ends from -46 to 150 and strip
 * 1 from 150 to 167. Six strips of 107 just cover the width of 640.
 */
const folds = [
  el(
    'defs',
    {},
    times(6, (fold) =>
      gradient(
        `fold${fold}`,
        [
          ['#f7b79d', '#e2674a'],
          ['#f6cf8a', '#d98f2b'],
          ['#f3dcc8', '#cf9f85'],
        ][fold % 3],
        fold % 2 ? 20 : 160,
      ),
    ),
  ),
  rect(0, 0, 640, 840, cream),
  times(6, (fold) =>
    path(
      `M${fold * 107} 0H${fold * 107 + 107}L${fold * 107 + (fold % 2 ? 60 : 150)} 840H${fold * 107 - (fold % 2 ? 0 : 46) + (fold % 2 ? 43 : 0)}z`,
      `url(#fold${fold})`,
    ),
  ),
]

const SWATCHES = [teal, '#4f9a8f', mint, cream, blush, coral, rust, plum, navy, sky]
/**
 * Ten swatches at 16 degrees fan evenly from -72 to 72, so another count needs another first
 * angle.
 */
const swatches = [
  rect(0, 0, 640, 620, '#ece7de'),
  SWATCHES.map((colour, index) =>
    group(
      `translate(320 560) rotate(${-72 + index * 16})`,
      rect(-47, -474, 98, 444, ink, { rx: 12, opacity: 0.1 }),
      rect(-50, -480, 98, 444, paper, { rx: 12 }),
      rect(-50, -480, 98, 360, colour, { rx: 12 }),
      rect(-36, -96, 44, 6, ink, { opacity: 0.5 }),
      rect(-36, -80, 28, 6, ink, { opacity: 0.3 }),
    ),
  ),
  circle(320, 560, 12, ink),
]

/**
 * The slits run from 120 to 520, wider than the sun's 150 to 490, and so cut right through it.
 */
const horizon = [
  el('defs', {}, gradient('glow2', ['#2a2f6b', '#7c4f93', '#ee8a72', '#fbd7a0'])),
  rect(0, 0, 640, 900, 'url(#glow2)'),
  el('defs', {}, gradient('ball', ['#fff1c9', '#f5785a'])),
  circle(320, 520, 170, 'url(#ball)'),
  times(7, (slit) =>
    rect(
      120,
      560 + slit * 20,
      400,
      3 + slit * 2,
      ['#d97f7c', '#e48a75', '#ea9576', '#ee9e79', '#f1a77d', '#f4b183', '#f6b988'][slit],
    ),
  ),
]

export const light = [
  [[640, 640], glass],
  [[640, 840], folds],
  [[640, 620], swatches],
  [[640, 900], horizon],
]
