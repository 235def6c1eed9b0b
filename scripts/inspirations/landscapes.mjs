/*
 * Paints four landscapes from SVG shapes, each from the far background to the front. Two of them
 * stack hills in ever darker colours; the other two repeat strips or gleams whose places come from
 * remainders, not random numbers, so a new run gives the same picture.
 */
import { circle, el, gradient, hill, INK, line, path, rect, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, blush, sky, paper } = INK

/** Hills one before the other, each a little darker. */
const hills = ([width, height], colours, from, step, seed, swing = 90) =>
  colours.map((colour, index) =>
    path(hill(width, height, from + index * step, swing, seed + index * 3), colour),
  )

/**
 * The five hills start from the levels 190, 248, 306, 364 and 422, so each nearer one leaves a
 * band of the one behind in view.
 */
const mist = [
  el('defs', {}, gradient('sky1', ['#f7d9c4', '#f3e9dc'])),
  rect(0, 0, 640, 480, 'url(#sky1)'),
  circle(440, 130, 48, coral),
  hills([640, 480], ['#c7d3cf', '#9db8b3', '#6d958f', '#3f6d69', '#1f4946'], 190, 58, 4),
]

const dunes = [
  el('defs', {}, gradient('heat', ['#ffd9a0', '#f7a26b'])),
  rect(0, 0, 640, 800, 'url(#heat)'),
  circle(180, 210, 82, paper),
  hills([640, 800], ['#f0a35e', '#e0803f', '#c05f2f', '#8e3f27', '#5c2a24'], 360, 92, 11, 150),
  times(3, (bird) => line(`M${400 + bird * 46} ${160 + bird * 22}q10-12 18 0q8-12 18 0`, ink, 3)),
]

const sea = [
  el('defs', {}, gradient('deep', ['#bfe3ea', '#2f7f95', '#133a57'])),
  rect(0, 0, 640, 640, 'url(#deep)'),
  rect(0, 0, 640, 190, cream),
  path('M0 190V150q160-70 300 0t340-10v50z', blush),
  times(34, (gleam) => {
    // The gleams get lower, wider set and fainter; the last has an opacity of about 0.16. Past 42
    // gleams it would drop below zero.
    const y = 204 + gleam * 13
    return rect(320 - ((gleam * 61) % 150) - gleam * 3, y, 60 + ((gleam * 83) % 170), 3.5, paper, {
      rx: 2,
      opacity: 0.75 - gleam * 0.018,
    })
  }),
  path('M402 190l62-128v128zM470 190V82l44 108z', coral),
  path('M380 196h156l-26 26H404z', ink),
]

const fields = [
  rect(0, 0, 640, 860, sky),
  times(12, (strip) => {
    // Each strip reaches down to the bottom edge and the next covers all but its top. Six colours
    // serve twelve strips, so strip 6 is mustard again.
    const y = 170 + strip * 58
    const colour = [mustard, '#8fae5a', '#d8c25a', teal, '#b8cf7a', coral][strip % 6]
    return path(
      `M0 ${y + ((strip * 31) % 50)}Q320 ${y - 50} 640 ${y + ((strip * 47) % 60)}V860H0z`,
      colour,
    )
  }),
  times(9, (tree) => [
    circle(60 + ((tree * 173) % 560), 250 + tree * 62, 10 + tree * 2.2, '#234f3f'),
    rect(58 + ((tree * 173) % 560), 256 + tree * 62, 4, 18 + tree * 2, '#234f3f'),
  ]),
  el('ellipse', { cx: 170, cy: 78, rx: 90, ry: 20, fill: paper }),
  el('ellipse', { cx: 236, cy: 92, rx: 70, ry: 16, fill: paper }),
]

export const landscapes = [
  [[640, 480], mist],
  [[640, 800], dunes],
  [[640, 640], sea],
  [[640, 860], fields],
]
