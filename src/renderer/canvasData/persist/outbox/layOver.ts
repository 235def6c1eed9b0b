import type { CanvasDetail, CanvasEdge, CanvasNode } from '../../records'
import type { PendingChanges } from './pendingChanges'
import type { PendingFields, PendingNode } from './types'

function change(node: CanvasNode, pending?: PendingNode): CanvasNode {
  if (!pending) return node
  const { position, stage, updates: { width, height, ...texts } = {} } = pending
  return {
    ...node,
    ...texts,
    ...(width !== undefined && { width: Number(width) }),
    ...(height !== undefined && { height: Number(height) }),
    ...(position && { position_x: position.x, position_y: position.y }),
    ...(stage !== undefined && { stage }),
  }
}

/** The canvas as its user left it: with everything that the backend doesn't know yet. */
export function layOver(
  canvas: CanvasDetail,
  { nodes: pending, edges: lines, fields }: PendingChanges,
  /** The address of a picture that isn't uploaded yet. */
  pictureOf: (id: string) => string,
): CanvasDetail {
  const created = [...pending.values()]
    .filter(({ creation }) => creation)
    .map(({ id, creation, uploadName }) => ({
      ...creation!,
      id,
      ...(uploadName && { image_url: pictureOf(id) }),
    }))
  const nodes = [...canvas.nodes, ...created]
    .filter(({ id }) => !pending.get(String(id))?.isDeleted)
    .map((node) => change(node, pending.get(String(node.id))))
  const there = new Set(nodes.map(({ id }) => String(id)))
  const connected = [...lines.values()]
    .filter(({ creation }) => creation)
    .map(({ id, creation }): CanvasEdge => {
      const { source, target, sourceHandle, targetHandle } = creation!
      return {
        id,
        source_node_id: source,
        target_node_id: target,
        source_handle: sourceHandle,
        target_handle: targetHandle,
        edge_type: 'manual',
      }
    })
  const edges = [...canvas.edges, ...connected].filter(
    ({ id, source_node_id: source, target_node_id: target }) =>
      !lines.get(String(id))?.isDeleted && there.has(String(source)) && there.has(String(target)),
  )
  const scaffold = fields.get('scaffold') as PendingFields['scaffold']
  return {
    ...canvas,
    nodes,
    edges,
    title: (fields.get('title') as string | undefined) ?? canvas.title,
    thumbnail_url: (fields.get('thumbnail_url') as string | undefined) ?? canvas.thumbnail_url,
    scaffold_type: scaffold?.type ?? canvas.scaffold_type,
    scaffold_layout: scaffold?.layout ?? canvas.scaffold_layout,
  }
}
