import { reportBusiness } from '../../reporting/bizTracker'
import { forgetConversation } from '../../conversation/sessions/forgetConversation'
import { turnSlots } from '../../conversation/sessions/turnSlots'
import { recordOutcome } from '../../conversation/workspace/taskOutcome'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { t } from '../../i18n'
import { forgetSandboxSkills } from '../../skills/delivery/forgetSandboxSkills'
import { showConfirmDialog, showToast } from '../../ui/feedback'
import { limitOrganizeCursor } from '../organize/canvasMapping'
import { isBusy } from '../sending/sendingTasks'
import { unsentOf } from '../sending/unsentOfTask'
import { describeErrorReason } from '../describeErrorReason'

/** True once the task has a new sandbox and no past, to which the user must agree. */
export async function rebuildSandbox(taskId: string, workspace: ChatWorkspace): Promise<boolean> {
  if (isBusy(taskId)) {
    showToast(t('chat.page.busy'))
    return false
  }
  const n = workspace.turns.filter(({ userMessage }) => userMessage.content.trim()).length
  const count = n > 0 ? t('chat.page.historyCount', { n }) : t('chat.page.historyFallback')
  const isConfirmed = await showConfirmDialog({
    title: t('chat.page.newSandboxTitle'),
    message: t('chat.page.newSandboxBody', { count }),
    confirmText: t('chat.page.newSandboxConfirm'),
    cancelText: t('common.action.cancel'),
    tone: 'danger',
    icon: 'warning',
    defaultFocus: 'cancel',
  })
  if (!isConfirmed) return false
  reportBusiness({ name: 'chat_rebuild_sandbox', session_id: taskId, history_count: n })
  turnSlots.release(taskId)
  try {
    await workspace.rebuildWithNewSandbox({ onSkillsCleared: forgetSandboxSkills })
  } catch (error) {
    showToast(t('chat.page.restoreFailed', { reason: describeErrorReason(error) }), 'error')
    return false
  }
  // Or the task would come back with what it was, to be read only.
  forgetConversation(taskId)
  limitOrganizeCursor(taskId, 0)
  unsentOf(taskId, workspace).left.length = 0
  recordOutcome(taskId, 'end_turn', { keepsTime: true })
  showToast(t('chat.page.newSandboxDone'), 'success')
  return true
}
