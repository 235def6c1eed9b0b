import { centreOf, unite } from '../flow/nodeRectangle'
import type { Rectangle } from '../flow/nodeRectangle'
import type { Point } from '../types'

/** How many of the points lie in an area around another one. */
const countWithin = (points: Point[], { x, y }: Point, width: number, height: number): number =>
  points.filter((one) => Math.abs(one.x - x) < width / 2 && Math.abs(one.y - y) < height / 2).length

/** What a canvas shows first: its middle or, where that is empty, the place with the most cards. */
export function startingPoint(
  cards: Rectangle[],
  { width, height }: { width: number; height: number },
): Point {
  const board = unite(cards)
  const middle = centreOf(board)
  const centres = cards.map(centreOf)
  const fits = board.width <= width && board.height <= height
  // What lies further out is left out of a cover, or hidden by the tools.
  if (fits || countWithin(centres, middle, width / 2, height / 2) > 0) return middle
  let [best, most] = [middle, 0]
  for (const centre of centres) {
    const count = countWithin(centres, centre, width, height)
    if (count > most) [best, most] = [centre, count]
  }
  return best
}
