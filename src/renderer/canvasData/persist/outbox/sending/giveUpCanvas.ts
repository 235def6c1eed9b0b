import type { OutboxContext } from '../context'
import { refuseCard } from '../refuseCard'

/** The canvas is gone, and takes along what waits for it. */
export function giveUpCanvas(context: OutboxContext, error: Error): void {
  const { changes, unsure, answers } = context
  if (context.isStopped) return
  for (const id of changes.nodes.keys()) refuseCard(context, id, error)
  changes.clear()
  unsure.clear()
  answers.refuseAll(error)
}
