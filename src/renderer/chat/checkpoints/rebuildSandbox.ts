/*
 * Starts a task over in a new sandbox, unless it is busy or the user declines. What is kept of the
 * old conversation is dropped only after the rebuild has succeeded, so that a failure doesn't cost
 * the user that record as well. The result tells the caller whether the task now starts from
 * nothing.
 */
import { reportBusiness } from '../../reporting/bizTracker'
import { forgetConversation } from '../../conversation/sessions/forgetConversation'
import { turnSlots } from '../../conversation/sessions/turnSlots'
import {
  confirmNewStart,
  countMessages,
} from '../../conversation/workspace/sandbox/confirmNewStart'
import { recordOutcome } from '../../conversation/workspace/taskOutcome'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { t } from '../../i18n'
import { forgetSandboxSkills } from '../../skills/delivery/forgetSandboxSkills'
import { showToast } from '../../ui/feedback'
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
  if (!(await confirmNewStart(workspace.turns, 'chat.page.newSandbox'))) return false
  // Counted and reported before the rebuild, while the old turns are still there; a rebuild that
  // fails later is therefore in the report too.
  const history_count = countMessages(workspace.turns)
  reportBusiness({ name: 'chat_rebuild_sandbox', session_id: taskId, history_count })
  turnSlots.release(taskId)
  try {
    await workspace.rebuildWithNewSandbox({ onSkillsCleared: forgetSandboxSkills })
  } catch (error) {
    showToast(t('chat.page.restoreFailed', { reason: describeErrorReason(error) }), 'error')
    return false
  }
  // Or the task would come back with what it was, to be read only.
  forgetConversation(taskId)
  // No messages are left, so 0 is the only position that still fits.
  limitOrganizeCursor(taskId, 0)
  unsentOf(taskId, workspace).forget()
  recordOutcome(taskId, 'end_turn', { keepsTime: true })
  showToast(t('chat.page.newSandboxDone'), 'success')
  return true
}
