import { isSamePlace } from '../../../canvasData/board/isSamePlace'
import { batchCreateEdges, batchCreateNodes } from '../../../canvasData/canvasRequests'
import type {
  CanvasDetail,
  CanvasNode,
  NewCanvasEdge,
  NewCanvasNode,
} from '../../../canvasData/records'
import type { PlanLayout } from './layoutCanvasPlan'
import type { LayoutElement } from './layoutModule'

function toCreateNodeParams({ kind, title, body = '', url = '', ...box }: LayoutElement) {
  const place = { position_x: box.x, position_y: box.y, width: box.width, height: box.height }
  const node: NewCanvasNode =
    kind === 'image'
      ? { node_type: 'image', title, image_url: url, ...place }
      : {
          node_type: 'user_note',
          title,
          content: [title, body].filter(Boolean).join('\n'),
          ...place,
        }
  return node
}

/** On the sides that face each other. */
export function pickEdgeHandles(source: LayoutElement, target: LayoutElement) {
  const dx = target.x + target.width / 2 - (source.x + source.width / 2)
  const dy = target.y + target.height / 2 - (source.y + source.height / 2)
  // An upright picture has its centre far below that of the note beside it.
  const isBeside = source.y < target.y + target.height && target.y < source.y + source.height
  const [source_handle, target_handle] =
    isBeside || Math.abs(dx) >= Math.abs(dy)
      ? dx >= 0
        ? ['right', 'left']
        : ['left', 'right']
      : dy >= 0
        ? ['bottom', 'top']
        : ['top', 'bottom']
  return { source_handle: source_handle, target_handle: target_handle }
}

/** The cards of a plan that a canvas has. They are created together: where one of them is, the others were too. */
export function findCreated({ elements }: PlanLayout, { nodes }: CanvasDetail) {
  const isSame = (one: NewCanvasNode, other: CanvasNode) =>
    isSamePlace(one, other) && one.title === other.title
  const found = elements
    .map(toCreateNodeParams)
    .map((node) => nodes.find((other) => isSame(node, other)))
  return found.some(Boolean) ? found : undefined
}

/**
 * Creates all cards in one request and all lines in another, but for those that an interrupted attempt
 * has left on the canvas. Rejects when a request fails.
 */
export async function renderPlanToCanvas(
  canvasId: number,
  layout: PlanLayout,
  left?: CanvasDetail,
): Promise<{ nodeCount: number; edgeCount: number }> {
  const { elements, edges } = layout
  if (elements.length === 0) return { nodeCount: 0, edgeCount: 0 }
  const created =
    (left && findCreated(layout, left)) ??
    (await batchCreateNodes(canvasId, elements.map(toCreateNodeParams))).nodes ??
    []
  const nodeIds = new Map<LayoutElement, number>()
  for (const [index, element] of elements.entries()) {
    const id = Number(created[index]?.id)
    if (Number.isInteger(id) && id > 0) nodeIds.set(element, id)
  }
  const lines = edges.flatMap(({ from, to }): NewCanvasEdge[] => {
    const [source_node_id, target_node_id] = [nodeIds.get(from), nodeIds.get(to)]
    if (!source_node_id || !target_node_id) return []
    return [{ source_node_id, target_node_id, edge_type: 'auto', ...pickEdgeHandles(from, to) }]
  })
  const endsOf = (line: NewCanvasEdge) => `${line.source_node_id} ${line.target_node_id}`
  const known = new Set(left?.edges.map(endsOf))
  const missing = lines.filter((line) => !known.has(endsOf(line)))
  if (missing.length > 0) await batchCreateEdges(canvasId, missing)
  return { nodeCount: nodeIds.size, edgeCount: lines.length }
}
