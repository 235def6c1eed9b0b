import type { DelayedChange, StoredNode } from '../types'
import type { Answers } from './answers'
import type { PendingChanges } from './pendingChanges'
import type { PendingNode } from './types'

/** An editor that shows the canvas. */
export interface OutboxListener {
  onStored?(temporaryId: string, stored: StoredNode): void
  onDelayed?(change: DelayedChange, message: string): void
  /** A new card won't be taken. Answers whether it stays, for the words on it. */
  onRefused?(temporaryId: string): boolean
  /** A card is made anew that was deleted elsewhere; its lines have gone with it. */
  onRevived?(id: string): void
}

/** What the parts of one canvas's outbox share. */
export interface OutboxContext {
  canvasId: number
  changes: PendingChanges
  answers: Answers
  /** Cards and lines whose creation was sent and not answered, by their keys. */
  unsure: Set<string>
  /** The stored ids of what was named by a temporary one. */
  storedIds: Map<string, string>
  listeners: Set<OutboxListener>
  /** Its owner has left: nothing goes out, is told or noted any more. */
  isStopped: boolean
}

export const nodeKey = (id: string) => `node ${id}`
export const edgeKey = (id: string) => `edge ${id}`

const hasChanges = ({ id: _id, written: _written, ...changes }: PendingNode) =>
  Object.values(changes).some((value) => value !== undefined)

export function putNode({ changes }: OutboxContext, node: PendingNode): void {
  changes.put('nodes', node.id, hasChanges(node) ? node : undefined)
}

function learn({ changes }: OutboxContext, part: 'nodes' | 'edges', id: string): void {
  changes.put('known', part, new Set([...(changes.known.get(part) ?? []), id]))
}

function confirmStored(
  { answers, listeners }: OutboxContext,
  wish: string,
  temporaryId: string,
  stored: StoredNode,
): void {
  answers.confirm(wish, stored)
  for (const one of listeners) one.onStored?.(temporaryId, stored)
}

/** The backend has given a card its id: its lines, and whatever changed since, follow. */
export function adoptNode(context: OutboxContext, temporaryId: string, id: string): void {
  const { changes, answers, storedIds, unsure } = context
  const pending = changes.nodes.get(temporaryId)
  if (!pending) return
  const { creation, uploadName: _upload, ...rest } = pending
  unsure.delete(nodeKey(temporaryId))
  for (const wish of ['update', 'delete']) answers.rename(`${wish} ${temporaryId}`, `${wish} ${id}`)
  storedIds.set(temporaryId, id)
  learn(context, 'nodes', id)
  changes.put('nodes', temporaryId, undefined)
  putNode(context, { ...rest, id })
  const renamed = (end: string) => (end === temporaryId ? id : end)
  for (const edge of changes.edges.values()) {
    const { creation: ends } = edge
    if (ends?.source !== temporaryId && ends?.target !== temporaryId) continue
    const moved = { ...ends, source: renamed(ends.source), target: renamed(ends.target) }
    changes.put('edges', edge.id, { ...edge, creation: moved })
  }
  confirmStored(context, `create ${temporaryId}`, temporaryId, {
    id,
    image_url: creation?.image_url,
  })
}

export function adoptEdge(context: OutboxContext, temporaryId: string, id: string): void {
  const { changes, answers, storedIds, unsure } = context
  const pending = changes.edges.get(temporaryId)
  // Its card was deleted meanwhile, and took it along.
  if (!pending) return
  unsure.delete(edgeKey(temporaryId))
  answers.rename(`disconnect ${temporaryId}`, `disconnect ${id}`)
  storedIds.set(temporaryId, id)
  learn(context, 'edges', id)
  changes.put('edges', temporaryId, undefined)
  if (pending.isDeleted) changes.put('edges', id, { id, isDeleted: true })
  confirmStored(context, `connect ${temporaryId}`, temporaryId, { id })
}

/** A card that was never stored leaves, with its picture and its lines. */
export function dropNode(context: OutboxContext, id: string): void {
  const { changes, unsure, answers } = context
  changes.put('nodes', id, undefined)
  changes.put('pictures', id, undefined)
  unsure.delete(nodeKey(id))
  dropLinesOf(context, id)
  answers.confirm(`create ${id}`, { id })
  answers.confirm(`update ${id}`)
  answers.confirm(`delete ${id}`)
}

export function dropEdge({ changes, unsure, answers }: OutboxContext, id: string): void {
  changes.put('edges', id, undefined)
  unsure.delete(edgeKey(id))
  answers.confirm(`connect ${id}`, { id })
  answers.confirm(`disconnect ${id}`)
}

/** The backend deletes a card's stored lines with it. */
export function dropLinesOf(context: OutboxContext, nodeId: string): void {
  for (const { id, creation } of context.changes.edges.values())
    if (creation?.source === nodeId || creation?.target === nodeId) dropEdge(context, id)
}
