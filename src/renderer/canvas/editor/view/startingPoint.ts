import { centreOf, unite } from '../flow/nodeRectangle'
import type { Rectangle } from '../flow/nodeRectangle'
import type { Point } from '../types'

interface Size {
  width: number
  height: number
}

const isWithin = (point: Point, { x, y }: Point, area: Size): boolean =>
  Math.abs(point.x - x) < area.width / 2 && Math.abs(point.y - y) < area.height / 2

/** What a canvas shows first: its middle or, where that is empty, the place with the most cards. */
export function startingPoint(cards: Rectangle[], view: Size): Point {
  const board = unite(cards)
  const middle = centreOf(board)
  const centres = cards.map(centreOf)
  const fits = board.width <= view.width && board.height <= view.height
  // What lies further out is left out of a cover, or hidden by the tools.
  const reachesMiddle = ({ width, height }: Rectangle, index: number) =>
    isWithin(centres[index]!, middle, {
      width: width + view.width / 3,
      height: height + view.height / 3,
    })
  if (fits || cards.some(reachesMiddle)) return middle
  let [best, most] = [middle, 0]
  for (const centre of centres) {
    const count = centres.filter((other) => isWithin(other, centre, view)).length
    if (count > most) [best, most] = [centre, count]
  }
  return best
}
