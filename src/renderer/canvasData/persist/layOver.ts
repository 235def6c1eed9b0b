import type { BoardEdge, BoardNode } from '../board/types'
import type { CanvasDetail, CanvasNode, WireId } from '../records'
import type { Outbox } from './outbox/createOutbox'
import { isEdgeRow, isNodeRow } from './outbox/rows'
import type { CanvasRow, EdgeRow, NodeRow } from './outbox/rows'
import { isSameEdge, isSameNode } from './outbox/sendRow'
import { toBoardNode } from '../board/readBoard'
import type { CanvasLoadResult } from './types'

/** Finds creations that arrived though no answer came, so that nothing lies on the board twice. */
function recogniseSent({ rows, ids, onBoard, adopt }: Outbox, detail: CanvasDetail): void {
  const owned = new Set<string>()
  for (const { key } of rows.values()) owned.add(ids.idOf(key) ?? '')
  const claim = (row: NodeRow | EdgeRow, same?: { id: WireId }) => {
    if (!same) return
    owned.add(String(same.id))
    adopt(row, String(same.id))
  }
  for (const { id } of detail.nodes) onBoard.add(String(id))
  for (const { id } of detail.edges) onBoard.add(String(id))
  for (const row of rows.values()) {
    if (!isNodeRow(row) || !row.create?.isSent) continue
    const { create } = row
    const same = detail.nodes.find(
      (node) => !owned.has(String(node.id)) && isSameNode(node, create),
    )
    claim(row, same)
  }
  for (const row of rows.values()) {
    if (!isEdgeRow(row) || !row.create?.isSent) continue
    const { edge } = row.create
    const [source, target] = [edge.source, edge.target].map((end) => ids.idOf(ids.keyOf('n', end)))
    const same =
      source &&
      target &&
      detail.edges.find(
        (one) => !owned.has(String(one.id)) && isSameEdge(one, source, target, edge),
      )
    claim(row, same || undefined)
  }
}

function changedNode(node: BoardNode, { position, stage, updates }: NodeRow): BoardNode {
  const { width, height, ...texts } = updates ?? {}
  const sizes = {
    ...(width && { width: Number(width) }),
    ...(height && { height: Number(height) }),
  }
  return {
    ...node,
    position: position ?? node.position,
    data: {
      ...node.data,
      ...texts,
      ...(texts.title !== undefined && { label: texts.title }),
      ...sizes,
      ...(stage && { stage: stage.value }),
    },
    ...(width && { style: { ...node.style, width: `${width}px` } }),
  }
}

/** The board as the user left it: what the backend has, and over it what it doesn't know yet. */
export function layOver(
  outbox: Outbox,
  detail: CanvasDetail,
  loaded: CanvasLoadResult,
): CanvasLoadResult {
  recogniseSent(outbox, detail)
  const { rows, ids } = outbox
  const nodes = new Map(loaded.nodes.map((node) => [node.id, node]))
  const edges = new Map(loaded.edges.map((edge) => [edge.id, edge]))
  const result = { ...loaded }
  const nameOf = (key: string) => ids.idOf(key) ?? key.slice(2)

  for (const row of rows.values()) {
    if (isNodeRow(row)) {
      const name = nameOf(row.key)
      const created = row.create && toBoardNode({ ...row.create.node, id: name } as CanvasNode)
      const node = nodes.get(name) ?? created
      if (row.isDeleted) nodes.delete(name)
      else if (node) nodes.set(name, changedNode(node, row))
    } else if (!isEdgeRow(row)) {
      const { title, scaffold } = row as CanvasRow
      if (title) result.title = title.value
      if (scaffold) result.scaffold_type = scaffold.type
      if (scaffold?.layout !== undefined) result.scaffold_layout = scaffold.layout
    }
  }
  for (const row of rows.values()) {
    if (!isEdgeRow(row)) continue
    const name = nameOf(row.key)
    if (row.isDeleted) edges.delete(name)
    else if (row.create) edges.set(name, newEdge(name, row.create.edge, ids))
  }
  result.nodes = [...nodes.values()]
  result.edges = [...edges.values()].filter(
    ({ source, target }) => nodes.has(source) && nodes.has(target),
  )
  return result
}

function newEdge(
  id: string,
  { source, target, sourceHandle, targetHandle }: NonNullable<EdgeRow['create']>['edge'],
  ids: Outbox['ids'],
): BoardEdge {
  const nameOf = (end: string) => ids.idOf(ids.keyOf('n', end)) ?? end
  return {
    id,
    source: nameOf(source),
    target: nameOf(target),
    sourceHandle,
    targetHandle,
    type: 'default',
    animated: false,
    data: { edge_type: 'manual' },
  }
}
