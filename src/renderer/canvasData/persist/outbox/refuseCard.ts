import { dropNode, nodeKey } from './context'
import type { OutboxContext } from './context'
import { tellRefusal } from './tellRefusal'
import type { PendingNode } from './types'

/** Words are never thrown away for a refusal. */
const hasText = ({ creation, updates }: PendingNode) =>
  creation?.node_type === 'user_note' && Boolean(updates?.content ?? creation.content)

/** A new card won't be taken, and its user learns what became of it. */
export function refuseCard(
  context: OutboxContext,
  id: string,
  error: Error,
  tell = tellRefusal,
): void {
  const { changes, answers, unsure, listeners } = context
  const node = changes.nodes.get(id)
  unsure.delete(nodeKey(id))
  answers.refuse(`create ${id}`, error)
  if (!node?.creation) return
  if (node.isDeleted) return dropNode(context, id)
  const isInUse = [...listeners].map((one) => one.onRefused?.(id)).includes(true)
  if (!isInUse && !hasText(node)) dropNode(context, id)
  tell(node.creation, error)
}
