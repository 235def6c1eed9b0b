/*
 * Copies a board's own fields, then its cards, then its lines, since `addEdges` refuses lines
 * whose cards are not yet there.
 */
import { addEdges, addNodes } from './boardChanges'
import type { CanvasStore } from './canvasStore'

/** The copy's cards and lines have ids of their own. */
export function copyBoard(store: CanvasStore, from: number, to: number): void {
  const { nodes, edges, ...canvas } = store.read(from)
  store.change(to, (copy) => Object.assign(copy, canvas))
  const copies = addNodes(store, to, nodes)
  // `addNodes` keeps the order, so old and new ids pair up by index.
  const copyOf = new Map(nodes.map(({ id }, index) => [id, copies[index]!.id]))
  const moved = edges.map((edge) => ({
    ...edge,
    source_node_id: copyOf.get(edge.source_node_id),
    target_node_id: copyOf.get(edge.target_node_id),
  }))
  addEdges(store, to, moved)
}
