/*
 * Sets four pictures in type, with letters used as large shapes on plain or shaded grounds. Sizes
 * and places are fixed, while the letter forms depend on the first font of each list that the
 * drawing machine has. Ornaments such as frames and dots are separate shapes around the text.
 */
import { circle, el, gradient, group, INK, over, path, rect, text, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, navy, blush, plum, mint, paper, lilac, rust } = INK
const SERIF = {
  'font-family': "'Noto Serif CJK SC', 'Noto Serif', Georgia, 'Liberation Serif', serif",
}
const HAN = {
  'font-family': "'Noto Sans CJK SC', 'PingFang SC', 'Microsoft YaHei', sans-serif",
  'font-weight': 900,
}

/**
 * The sign is written as an entity, because a bare ampersand is not valid in SVG.
 */
const ampersand = [
  rect(0, 0, 640, 640, coral),
  text(320, 560, 700, cream, '&amp;', { ...SERIF, 'text-anchor': 'middle', 'font-weight': 700 }),
  circle(548, 92, 34, ink),
]

const cutLetters = [
  rect(0, 0, 640, 800, paper),
  over(text(-30, 420, 560, teal, 'A', { 'letter-spacing': -40 }), text(250, 560, 560, coral, 'R')),
  over(text(20, 800, 480, mustard, 'T')),
  rect(452, 640, 148, 6, ink),
  text(452, 690, 22, ink, 'OVERPRINT', { 'letter-spacing': 2 }),
  text(452, 720, 22, ink, 'No. 3', { 'font-weight': 400 }),
]

/**
 * Each frame moves in by 12 and shrinks by 24, so all four stay centred on 320, 360, where the
 * dashed lines cross too.
 */
const character = [
  rect(0, 0, 640, 720, plum),
  times(4, (square) =>
    rect(60 + square * 12, 100 + square * 12, 520 - square * 24, 520 - square * 24, 'none', {
      stroke: lilac,
      'stroke-width': 1.5,
      opacity: 0.5,
    }),
  ),
  el('path', {
    d: 'M60 100L580 620M580 100L60 620M320 100V620M60 360H580',
    stroke: lilac,
    opacity: 0.5,
    'stroke-dasharray': '6 7',
  }),
  text(320, 532, 470, cream, '永', { ...HAN, 'text-anchor': 'middle' }),
  circle(318, 166, 30, coral),
]

const ROUND = ['o', 'a', 'e', 'g', 'b', 'd', 'p', 'q', 'c']
const specimen = [
  el('defs', {}, gradient('dawn', [blush, mint], 60)),
  rect(0, 0, 640, 640, 'url(#dawn)'),
  times(9, (cell) => {
    // Cell 5 is column 2, row 1, and lands at 530, 350; cell 4 is the middle one.
    const [column, row] = [cell % 3, Math.floor(cell / 3)]
    return group(
      `translate(${110 + column * 210} ${150 + row * 200})`,
      text(0, 60, 210, cell === 4 ? rust : navy, ROUND[cell], { 'text-anchor': 'middle' }),
    )
  }),
  path('M0 0H640V14H0z', navy),
]

export const letters = [
  [[640, 640], ampersand],
  [[640, 800], cutLetters],
  [[640, 720], character],
  [[640, 640], specimen],
]
