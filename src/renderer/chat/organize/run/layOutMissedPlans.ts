import { fileNameOf } from '../../../../shared/artifactPaths'
import { isOrganizeTurn } from '../../../conversation/prompts/organizePrompt'
import type { ChatWorkspace } from '../../../conversation/workspace/useChatWorkspace'
import { getMappedCanvasId, getOrganizeCursor, isLaidOut } from '../canvasMapping'
import { openRun } from '../openRuns'
import type { OrganizeRun } from '../openRuns'
import { newPlansOf } from '../plan/readPlanFile'
import { layOutTurn } from './layOutTurn'

/**
 * Agents don't write again what stands in a plan: whole ones that didn't get to the canvas are laid
 * out before the next. Answers whether there were any; rejects when one fails again.
 */
export async function layOutMissedPlans(
  taskId: string,
  workspace: ChatWorkspace,
  end = workspace.turns.length,
): Promise<boolean> {
  const { turns } = workspace
  const known: Partial<OrganizeRun> = (await openRun(taskId)) ?? {}
  const { done: _done, outputPath: asked = '', ...lastRun } = known
  const askedPlace = isLaidOut(taskId, fileNameOf(asked)) ? -1 : turns.findLastIndex(isOrganizeTurn)
  let hasAdded = false
  for (let place = getOrganizeCursor(taskId); place < end; place++) {
    const outputPath = place === askedPlace ? asked : ''
    const incremental = getMappedCanvasId(taskId) !== null
    // A new canvas begins with a plan of all that was said, or the agent is asked for one.
    const isMissed = incremental
      ? outputPath || newPlansOf(taskId, [turns[place]!]).length > 0
      : outputPath && !lastRun.incremental
    if (!isMissed) continue
    const run = { ...lastRun, outputPath, fromIndex: place, incremental }
    const outcome = await layOutTurn(taskId, workspace, run, place)
    if (outcome.status === 'failed') throw new Error(outcome.error)
    hasAdded ||= outcome.status === 'success'
  }
  return hasAdded
}
