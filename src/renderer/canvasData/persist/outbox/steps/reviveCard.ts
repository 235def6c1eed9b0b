import type { CanvasDetail } from '../../../records'
import { putNode } from '../context'
import type { OutboxContext } from '../context'

/** Words are never thrown away: a card that was deleted elsewhere while its user wrote on it is made anew. */
export function reviveCard(context: OutboxContext, id: string, canvas: CanvasDetail): boolean {
  const { written, creation, ...node } = context.changes.nodes.get(id) ?? { id }
  if (!written || creation || canvas.nodes.some((one) => String(one.id) === id)) return false
  if (node.isDeleted) return true
  putNode(context, { ...node, creation: written })
  for (const one of context.listeners) one.onRevived?.(id)
  return true
}
