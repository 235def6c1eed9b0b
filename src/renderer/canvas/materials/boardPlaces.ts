import { centreOf } from '../editor/flow/nodeRectangle'
import type { EditorBoard, Point } from '../editor/types'

const PASTE_STEP = 260
const FALLBACK_CENTRE = { x: 300, y: 200 }
const FALLBACK_AREA = { x: 0, y: 0, width: 800, height: 600 }

export function viewCentre({ element, toBoardPoint }: EditorBoard): Point {
  return element.value
    ? toBoardPoint(centreOf(element.value.getBoundingClientRect()))
    : FALLBACK_CENTRE
}

/** Pasted things lie side by side as they are seen, whatever the zoom. */
export function pastePoint({ element, toBoardPoint }: EditorBoard, index: number): Point {
  const { x, y } = centreOf(element.value?.getBoundingClientRect() ?? FALLBACK_AREA)
  return toBoardPoint({ x: x + index * PASTE_STEP, y })
}

const NEAR = 20

/** What comes to the same place again doesn't hide what lies there. */
export function freePlace(board: EditorBoard, place: Point): Point {
  const isTaken = board.nodes.value.some(
    ({ position: { x, y } }) => Math.hypot(x - place.x, y - place.y) < NEAR,
  )
  return isTaken ? freePlace(board, shift(place, NEAR, NEAR)) : place
}

export const shift = ({ x, y }: Point, byX: number, byY: number): Point => ({
  x: x + byX,
  y: y + byY,
})
