/*
 * Compares creations that got no answer with a canvas as the backend holds it. A match gets the
 * backend's id through `adoptNode` or `adoptEdge`; without one, a creation no longer under way
 * stops being unsure, or is dropped if it was deleted meanwhile. Cards go first, because adopting
 * them changes the ends of lines from temporary to stored ids.
 */
import { toVamboObjectKey } from '../../assets/signedUrls'
import { isSamePlace } from '../../board/isSamePlace'
import type { CanvasDetail, CanvasEdge, CanvasNode, NewCanvasNode, WireId } from '../../records'
import { adoptEdge, adoptNode, dropEdge, dropNode, edgeKey, nodeKey } from './context'
import type { OutboxContext } from './context'
import type { LineEnds } from './types'

const TEXTS = ['title', 'content', 'stage'] as const

const sameNode = (made: NewCanvasNode, found: CanvasNode) =>
  made.node_type === found.node_type &&
  isSamePlace(made, found) &&
  TEXTS.every((name) => (made[name] ?? '') === (found[name] ?? '')) &&
  toVamboObjectKey(made.image_url ?? '') === toVamboObjectKey(found.image_url ?? '')

/**
 * An empty handle from the backend counts as `null`, which is how the board names a missing one.
 */
const sameLine = (made: LineEnds, found: CanvasEdge) =>
  made.source === String(found.source_node_id) &&
  made.target === String(found.target_node_id) &&
  made.sourceHandle === (found.source_handle || null) &&
  made.targetHandle === (found.target_handle || null)

/** Creations whose answer got lost may have been carried out: they are looked for on the canvas. */
export function findCreated(
  context: OutboxContext,
  canvas: CanvasDetail,
  /** Whether it may still be carried out. */
  isUnderWay: (key: string) => boolean,
): void {
  const { changes, unsure } = context
  const isNew = (part: 'nodes' | 'edges') => {
    const known = changes.known.get(part)
    return ({ id }: { id: WireId }) => !known?.has(String(id))
  }
  /** Of several that look alike, those come last that may still be made. */
  const sorted = <T extends { id: string }>(all: Iterable<T>, keyOf: (id: string) => string) =>
    [...all].sort((a, b) => Number(isUnderWay(keyOf(a.id))) - Number(isUnderWay(keyOf(b.id))))
  // If two look alike and the canvas has only one match, the one no longer under way takes it, and
  // the other goes on waiting.
  for (const { id, creation, isDeleted } of sorted(changes.nodes.values(), nodeKey)) {
    const key = nodeKey(id)
    if (!creation || !unsure.has(key)) continue
    // Asked anew for each card, since `adoptNode` adds the id it took to the known ones. Of two
    // equal notes found as 12 and 13, the first takes 12 and the second 13, not 12 again.
    const isNewNode = isNew('nodes')
    const found = canvas.nodes.find((node) => isNewNode(node) && sameNode(creation, node))
    if (found) adoptNode(context, id, String(found.id))
    else if (isUnderWay(key)) continue
    else if (isDeleted) dropNode(context, id)
    unsure.delete(key)
  }
  // After the cards, by whose ids the canvas names its lines.
  for (const { id, creation, isDeleted } of sorted(changes.edges.values(), edgeKey)) {
    const key = edgeKey(id)
    if (!creation || !unsure.has(key)) continue
    const isNewEdge = isNew('edges')
    const found = canvas.edges.find((edge) => isNewEdge(edge) && sameLine(creation, edge))
    if (found) adoptEdge(context, id, String(found.id))
    else if (isUnderWay(key)) continue
    else if (isDeleted) dropEdge(context, id)
    unsure.delete(key)
  }
  // This must come last: were the ids of this canvas known any earlier, no record on it would
  // count as new and nothing would be found.
  changes.put('known', 'nodes', new Set(canvas.nodes.map(({ id }) => String(id))))
  changes.put('known', 'edges', new Set(canvas.edges.map(({ id }) => String(id))))
}
