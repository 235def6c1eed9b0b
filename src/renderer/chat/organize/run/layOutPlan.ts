import { outdateCanvasEditor } from '../../../canvas/editorMemory'
import { workspaces } from '../../../conversation/sessions/workspaces'
import type { ChatWorkspace } from '../../../conversation/workspace/useChatWorkspace'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import { getMappedCanvasId } from '../canvasMapping'
import { forgetUnfinishedRun } from '../openRuns'
import type { OrganizeRun } from '../openRuns'
import { finalizeOrganize } from '../plan/finalizeOrganize'
import type { OrganizeOutcome } from '../plan/finalizeOrganize'
import { newPlansOf } from '../plan/readPlanFile'
import { noteOrganized, whileWriting } from './organizingTasks'

export const tellOrganizeFailure = (reason: string): void =>
  showToast(t('chat.page.organizeFailed', { msg: reason || t('chat.page.retryLater') }), 'error')

/** Takes the plan of the last turn to the canvas, and tells the user when that fails. */
export async function layOutPlan(
  taskId: string,
  workspace: ChatWorkspace,
  run: OrganizeRun,
): Promise<OrganizeOutcome['status']> {
  const { turns } = workspace
  const reply = turns.at(-1)!
  // The task was deleted meanwhile, or belongs to an account that has left.
  const mayCreate = () => workspaces.get(taskId) === workspace
  const source = { taskId, turns, reply, run, mayCreate }
  const outcome = await whileWriting(taskId, reply.id, () => finalizeOrganize(source))
  if (outcome.status === 'success') {
    noteOrganized(taskId, reply.id)
    outdateCanvasEditor(outcome.canvasId)
  }
  if (outcome.status === 'failed') tellOrganizeFailure(outcome.error)
  return outcome.status
}

/** Agents also write plans without being asked by the button. */
export async function layOutOwnPlan(taskId: string, workspace: ChatWorkspace): Promise<void> {
  const { turns } = workspace
  const reply = turns.at(-1)
  if (!reply?.blocks.some(({ type }) => type === 'tool_call')) return
  await workspace.waitForArtifactsReady()
  if (newPlansOf(taskId, [reply]).length === 0) return
  const incremental = getMappedCanvasId(taskId) !== null
  await layOutPlan(taskId, workspace, { fromIndex: turns.length - 1, incremental })
  await forgetUnfinishedRun(taskId)
}
