/*
 * Brings plans from a conversation's turns to its canvas and shows a toast when that fails. A
 * requested plan goes straight through layOutTurn by way of layOutPlan. An unrequested one first
 * has earlier missed plans laid out, then takes the same path and closes the run.
 */
import type { ChatWorkspace } from '../../../conversation/workspace/useChatWorkspace'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import { getMappedCanvasId } from '../canvasMapping'
import { endRun } from '../openRuns'
import type { OrganizeRun } from '../openRuns'
import type { OrganizeOutcome } from '../plan/finalizeOrganize'
import { newPlansOf } from '../plan/readPlanFile'
import { layOutMissedPlans } from './layOutMissedPlans'
import { layOutTurn } from './layOutTurn'

export const tellOrganizeFailure = (reason: string): void =>
  showToast(t('chat.page.organizeFailed', { msg: reason || t('chat.page.retryLater') }), 'error')

/** Takes the plan of the last turn to the canvas, and tells the user when that fails. */
export async function layOutPlan(
  taskId: string,
  workspace: ChatWorkspace,
  run: OrganizeRun,
): Promise<OrganizeOutcome['status']> {
  // The plan is always sought in the last turn, so the caller must call this before another turn
  // is appended.
  const outcome = await layOutTurn(taskId, workspace, run, workspace.turns.length - 1)
  if ('error' in outcome) tellOrganizeFailure(outcome.error)
  return outcome.status
}

/** Agents also write plans without being asked by the button. */
export async function layOutOwnPlan(taskId: string, workspace: ChatWorkspace): Promise<void> {
  const { turns } = workspace
  const reply = turns.at(-1)
  if (!reply?.blocks.some(({ type }) => type === 'tool_call')) return
  await workspace.waitForArtifactsReady()
  if (newPlansOf(taskId, [reply]).length === 0) return
  const fromIndex = turns.length - 1
  try {
    // The end is exclusive: with four turns fromIndex is 3, so turns up to index 2 are caught up
    // here and the last is left to layOutPlan.
    await layOutMissedPlans(taskId, workspace, fromIndex)
    // Read only now, because a missed plan may just have created the canvas; an earlier answer
    // could start a second one.
    const incremental = getMappedCanvasId(taskId) !== null
    await layOutPlan(taskId, workspace, { fromIndex, incremental })
  } catch (error) {
    tellOrganizeFailure((error as Error).message)
  }
  await endRun(taskId)
}
