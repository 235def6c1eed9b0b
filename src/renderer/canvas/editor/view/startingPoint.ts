import { centreOf, unite } from '../flow/nodeRectangle'
import type { Rectangle } from '../flow/nodeRectangle'
import type { Point } from '../types'

interface Size {
  width: number
  height: number
}

/** Whether a card reaches into an area around a point. */
const isWithin = (card: Rectangle, { x, y }: Point, area: Size): boolean => {
  const centre = centreOf(card)
  return (
    Math.abs(centre.x - x) < (card.width + area.width) / 2 &&
    Math.abs(centre.y - y) < (card.height + area.height) / 2
  )
}

/** What a canvas shows first: its middle or, where that is empty, the place with the most cards. */
export function startingPoint(cards: Rectangle[], view: Size): Point {
  const middle = centreOf(unite(cards))
  const core = { width: view.width / 2, height: view.height / 2 }
  if (cards.some((card) => isWithin(card, middle, core))) return middle
  let [best, most] = [middle, 0]
  for (const point of cards.map(centreOf)) {
    const count = cards.filter((card) => isWithin(card, point, view)).length
    if (count > most) [best, most] = [point, count]
  }
  return best
}
