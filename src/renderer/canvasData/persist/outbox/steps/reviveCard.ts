import type { CanvasRequestError } from '../../../canvasRequest'
import { getCanvasDetail } from '../../../canvasRequests'
import { putNode } from '../context'
import type { OutboxContext } from '../context'

/** Words are never thrown away: a card that was deleted elsewhere while its user wrote on it is made anew. */
export async function reviveCard(
  context: OutboxContext,
  id: string,
  { code }: CanvasRequestError,
): Promise<boolean> {
  if (code === undefined || !context.changes.nodes.get(id)?.written) return false
  const canvas = await getCanvasDetail(context.canvasId).catch(() => undefined)
  if (!canvas || canvas.nodes.some((node) => String(node.id) === id)) return false
  const { written, ...node } = context.changes.nodes.get(id)!
  if (!node.isDeleted) putNode(context, { ...node, creation: written })
  return true
}
