/*
 * Builds four surface patterns as nested lists of SVG strings, each paired with its picture size.
 * Two lay square tiles through a shared helper that passes column and row to a drawing function,
 * one overlaps rows of circles, and one scatters stones with seeded random numbers. Shapes run
 * past the picture's edges, so that no gap shows there.
 */
import { circle, dice, group, INK, line, path, rect, times } from './shapes.mjs'

const { ink, cream, coral, mustard, teal, navy, blush, sage, rust, moss, sand, mint } = INK

/** Tiles side by side, every other row moved by half of one. */
const tiled = (size, [width, height], draw, isMoved = false) =>
  times(Math.ceil(height / size) + 1, (row) =>
    times(Math.ceil(width / size) + 1, (column) =>
      group(
        `translate(${column * size - (isMoved && row % 2 ? size / 2 : 0)} ${row * size})`,
        draw(column, row),
      ),
    ),
  )

const scales = [
  rect(0, 0, 640, 640, teal),
  times(15, (row) =>
    times(7, (column) => {
      // Row 0 lies at y 0 and row 14 at 700. Each row is painted over the lower half of the one
      // above, which leaves the upper halves visible as scales.
      const [x, y] = [column * 107 + (row % 2 ? 0 : 53), 700 - (14 - row) * 50]
      return [54, 42, 30, 18, 7].map((radius, ring) =>
        circle(
          x,
          y,
          radius,
          [teal, cream, (column + row) % 4 ? teal : coral, cream, mustard][ring],
        ),
      )
    }),
  ),
]

const weave = [
  rect(0, 0, 640, 760, sand),
  tiled(80, [640, 760], (column, row) => {
    // One step right and one down adds 3 to the sum, so a colour runs along diagonals.
    const colour = [rust, navy, moss][(column + row * 2) % 3]
    const across = times(5, (thread) => rect(4, 6 + thread * 15, 72, 9, colour, { rx: 4 }))
    // Neighbours alternate between lying and standing threads; the turn about (40, 40) keeps them
    // inside their tile of 80.
    return (column + row) % 2 ? across : group('rotate(90 40 40)', across)
  }),
]

const LEAF = 'M40 8C66 24 66 56 40 72C14 56 14 24 40 8z'
const leaves = [
  rect(0, 0, 640, 640, cream),
  tiled(
    80,
    [640, 640],
    (column, row) => [
      group(
        `rotate(${(column + row) % 2 ? 45 : -45} 40 40)`,
        path(LEAF, [sage, moss, coral, sage][(column * 3 + row) % 4]),
        line('M40 18V62', cream, 3),
      ),
    ],
    true,
  ),
]

const TERRAZZO = [coral, navy, mustard, sage, blush, ink]
/**
 * All stones draw from this one sequence, five numbers each, so another call or another order
 * changes every later stone.
 */
const roll = dice(5)
const terrazzo = [
  rect(0, 0, 640, 820, mint),
  // A stone in each field of a grid, never quite in its middle.
  times(120, (stone) => {
    // Stone 37 belongs to column 7 and row 3: x is from 462 to 506, y from 210 to 258.
    const [x, y] = [(stone % 10) * 66 + roll() * 44, Math.floor(stone / 10) * 70 + roll() * 48]
    const size = 9 + roll() * 19
    const shape = `M0 ${-size}L${size} ${-size * 0.3}L${size * 0.7} ${size * 0.8}L${-size * 0.5} ${size}L${-size} ${size * 0.1}z`
    const colour = TERRAZZO[Math.floor(roll() * 6)]
    return group(
      `translate(${x} ${y}) rotate(${roll() * 360})`,
      path(shape, colour, { 'stroke-linejoin': 'round', stroke: colour, 'stroke-width': 5 }),
    )
  }),
]

export const patterns = [
  [[640, 640], scales],
  [[640, 760], weave],
  [[640, 640], leaves],
  [[640, 820], terrazzo],
]
