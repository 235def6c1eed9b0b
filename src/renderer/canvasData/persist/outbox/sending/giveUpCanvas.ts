import { t } from '../../../../i18n'
import { showToast } from '../../../../ui/feedback'
import type { OutboxContext } from '../context'
import { refuseCard } from '../refuseCard'
import type { PendingNode } from '../types'

const isContent = ({ creation, updates = {}, isDeleted }: PendingNode) =>
  !isDeleted && Boolean(creation || 'content' in updates || 'title' in updates)

/** The canvas was deleted elsewhere, and takes along what waits for it; its user learns of what was made there. */
export function giveUpCanvas(context: OutboxContext, error: Error): void {
  const { changes, unsure, answers } = context
  if (context.isStopped) return
  if ([...changes.nodes.values()].some(isContent)) showToast(t('canvas.errors.canvasGone'), 'error')
  for (const id of changes.nodes.keys()) refuseCard(context, id, error, () => {})
  changes.clear()
  unsure.clear()
  answers.refuseAll(error)
}
