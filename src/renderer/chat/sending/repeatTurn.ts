/*
 * Sends what an earlier turn had asked as a further turn of the same task. Attachment blocks are
 * rebuilt and the expert is bound side by side, then the prompt is composed, the task's record is
 * set to running and the workspace sends. This runs inside whileSending, so the task counts as
 * busy until the plan has been laid out. Failures in preparing or sending end in a toast and don't
 * reach the caller.
 */
import { reportBusiness } from '../../reporting/bizTracker'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import type { ChatTurn } from '../../conversation/chatTurn'
import { workspaces } from '../../conversation/sessions/workspaces'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { t } from '../../i18n'
import { toFriendlyErrorMessage } from '../../../shared/errors'
import { resolveTaskType } from '../../tasks/taskTypes'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showToast } from '../../ui/feedback'
import { layOutOwnPlan } from '../organize/run/layOutPlan'
import { bindLocalExpert } from '../../sending/bindLocalExpert'
import { composeTurn } from './composeTurn'
import { rebuildAttachmentBlocksFromTurn } from '../../composer/attachments/pastAttachments'
import { labelTurn } from './labelTurn'
import { answererOf } from './recordMessage'
import { whileSending } from './sendingTasks'
import { unsentOf } from './unsentOfTask'

/**
 * The bare text doubles as the fallback of toFriendlyErrorMessage. Getting it back means there is
 * no better wording, so it is shown alone instead of being nested in the longer sentence.
 */
function tellFailure(error: unknown): void {
  const bare = t('chat.page.regenerateFailedBare')
  const msg = toFriendlyErrorMessage(error, bare)
  showToast(msg === bare ? bare : t('chat.page.regenerateFailed', { msg }), 'error')
}

/** Asks once more what a turn had asked; the turn itself stays. */
export async function repeatTurn(
  taskId: string,
  workspace: ChatWorkspace,
  turn: ChatTurn,
  expert: HomeExpertLite | null,
): Promise<void> {
  const has_expert = String(Boolean(expert))
  reportBusiness({ name: 'chat_regenerate', turn_id: turn.id, session_id: taskId, has_expert })
  const { content, images, files, inspirations = [], skill = null } = turn.userMessage

  await whileSending(taskId, async () => {
    const tasks = useTaskStore()
    const taskType = resolveTaskType(tasks.getById(taskId))
    // tellFailure returns nothing, so a failure of either part leaves prepared undefined and the
    // check below ends the attempt.
    const prepared = await Promise.all([
      rebuildAttachmentBlocksFromTurn(turn, taskId),
      bindLocalExpert(expert, taskType),
    ]).catch(tellFailure)
    // The task was deleted meanwhile, or belongs to an account that has left.
    if (!prepared || workspaces.get(taskId) !== workspace) return
    const [attachments, expertSlug] = prepared
    const [prompt, options] = composeTurn(
      { prompt: content.trim(), inspirations, expert, skill },
      attachments,
      { taskId, taskType, expertSlug, isRepeated: true },
    )
    // Taken before sending, while the new turn isn't in the list yet: with three turns there, the
    // place is 3, the index of the next one appended.
    const place = workspace.turns.length
    const onReceived = () => {
      unsentOf(taskId, workspace).noteSaid(content)
      labelTurn(taskId, place, { expert, skill })
    }
    // Written only once preparation has succeeded, so a failure there leaves the task's status and
    // expert as they were.
    tasks.update(taskId, { ...answererOf(expert), status: 'in-progress', awaitingUser: false })
    await workspace.send(prompt, { ...options, images, files, onReceived }).catch(tellFailure)
    await layOutOwnPlan(taskId, workspace)
  })
}
