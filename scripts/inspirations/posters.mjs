/*
 * Composes four posters of one common size from shapes and lettering, as nested lists of SVG
 * strings. Each starts with a full background and paints later shapes over earlier ones; one
 * poster multiplies its overlapping colours instead. Repeated shapes get position, colour and
 * thickness from their index.
 */
import { circle, group, INK, line, over, path, rect, text, times } from './shapes.mjs'

const SIZE = [640, 860]
const { ink, cream, coral, mustard, teal, navy, blush, sky, plum, paper } = INK

/**
 * Half discs share the centre (320, 560): each ring starts 46 further right and is 92 narrower, so
 * the radius falls from 280 to 50.
 */
const summer = [
  rect(0, 0, ...SIZE, cream),
  times(6, (ring) =>
    path(
      `M${40 + ring * 46} 560a${280 - ring * 46} ${280 - ring * 46} 0 0 1 ${560 - ring * 92} 0z`,
      [coral, mustard, blush, coral, mustard, cream][ring],
    ),
  ),
  times(7, (row) => rect(40, 580 + row * 18, 560, 9 - row, coral)),
  text(38, 806, 76, ink, 'SLOW SUMMER', { textLength: 564, lengthAdjust: 'spacingAndGlyphs' }),
  text(40, 78, 20, ink, 'OPEN AIR DRAWING'),
  text(600, 78, 20, ink, 'JULY 12 — 28', { 'text-anchor': 'end' }),
]

const QUARTER = 'M0 0H140A140 140 0 0 1 0 140z'
/**
 * One turn for each of the 16 tiles, about the tile's centre, so the quarter stays within its
 * square.
 */
const TURNS = [0, 90, 180, 270, 180, 0, 270, 90, 90, 270, 0, 180, 0, 180, 90, 270]
const COLOURS = [teal, coral, mustard, navy, blush, navy, teal, mustard]
const forms = [
  rect(0, 0, ...SIZE, paper),
  times(16, (tile) => {
    const [column, row] = [tile % 4, Math.floor(tile / 4)]
    // Tile 7 is in column 3 and row 1, so it takes (35 + 1) % 8 = 4, blush. As 7 % 5 is 2, blush
    // fills the square and the quarter becomes cream.
    const colour = COLOURS[(tile * 5 + row) % COLOURS.length]
    return group(
      `translate(${40 + column * 140} ${40 + row * 140})`,
      tile % 5 === 2 ? rect(0, 0, 140, 140, colour) : '',
      group(`rotate(${TURNS[tile]} 70 70)`, path(QUARTER, tile % 5 === 2 ? cream : colour)),
      tile % 7 === 3 ? circle(70, 70, 26, cream) : '',
    )
  }),
  text(38, 740, 112, ink, 'form 07', { 'letter-spacing': -5 }),
  text(42, 796, 21, ink, 'Sixteen quarters of a circle', { 'font-weight': 500 }),
]

const move = [
  rect(0, 0, ...SIZE, mustard),
  over(circle(250, 330, 210, coral), circle(410, 470, 210, sky)),
  over(
    times(9, (bar) =>
      path(`M${-60 + bar * 84} 860L${260 + bar * 84} 0h26L${-34 + bar * 84} 860z`, navy, {
        opacity: 0.9 - bar * 0.09,
      }),
    ),
  ),
  text(36, 800, 196, cream, 'move', { 'letter-spacing': -10 }),
]

/**
 * The second circle has the background's navy and bites a crescent out of the first; change both
 * colours together.
 */
const night = [
  rect(0, 0, ...SIZE, navy),
  circle(450, 200, 92, cream),
  circle(488, 176, 84, navy),
  times(11, (wave) => {
    const y = 380 + wave * 38
    // Four swells of 160 span the width of 640. They flatten with each wave, from -34 to -14, and
    // T mirrors each crest into a trough.
    const swell = times(4, () => `q40 ${-34 + wave * 2} 80 0t80 0`).join('')
    return line(`M0 ${y}${swell}`, [sky, teal, coral][wave % 3], 13 - wave * 0.7)
  }),
  text(40, 106, 68, cream, 'NIGHT'),
  text(40, 172, 68, cream, 'SWIM'),
  circle(320, 468, 20, plum),
]

export const posters = [summer, forms, move, night].map((shapes) => [SIZE, shapes])
