import type { BoardNode } from '../../../canvasData/board/types'
import { centreOf, nodeRectangle } from '../flow/nodeRectangle'
import type { BoardFlow } from '../flow/useBoardFlow'

/** Cards by their distance from the middle of the view; 0 for those that show in it, or nearly so. */
export function nearestFirst(
  nodes: BoardNode[],
  { viewport, dimensions }: BoardFlow,
): { id: string; distance: number }[] {
  const MARGIN = 200
  const { x, y, zoom } = viewport.value
  const half = {
    x: dimensions.value.width / zoom / 2,
    y: dimensions.value.height / zoom / 2,
  }
  const middle = { x: half.x - x / zoom, y: half.y - y / zoom }
  return nodes
    .map((node) => {
      const centre = centreOf(nodeRectangle(node))
      const [dx, dy] = [Math.abs(centre.x - middle.x), Math.abs(centre.y - middle.y)]
      const isInView = dx < half.x + MARGIN && dy < half.y + MARGIN
      return { id: node.id, distance: isInView ? 0 : Math.hypot(dx, dy) }
    })
    .sort((a, b) => a.distance - b.distance)
}
