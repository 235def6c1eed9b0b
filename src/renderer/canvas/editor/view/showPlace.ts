import type { EditorBoard } from '../types'
import type { BoardFlow } from '../flow/useBoardFlow'

/** Clear of the bars around the board. */
const MARGIN = 72

/** How far something has to move to lie between two borders; its start counts more than its end. */
function overhang(start: number, end: number, from: number, to: number): number {
  if (start < from) return from - start
  return end > to ? Math.max(to - end, from - start) : 0
}

/** Moves the view no further than it takes to see a place, which is told as it lies on the screen. */
export const createShowPlace =
  (element: EditorBoard['element'], { viewport, setViewport }: BoardFlow) =>
  (place: DOMRect): void => {
    if (!element.value) return
    const view = element.value.getBoundingClientRect()
    const { x, y, zoom } = viewport.value
    const dx = overhang(place.left, place.right, view.left + MARGIN, view.right - MARGIN)
    const dy = overhang(place.top, place.bottom, view.top + MARGIN, view.bottom - MARGIN)
    if (dx || dy) void setViewport({ x: x + dx, y: y + dy, zoom })
  }
