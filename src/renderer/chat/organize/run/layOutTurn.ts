import { outdateCanvasEditor } from '../../../canvas/editorMemory'
import { workspaces } from '../../../conversation/sessions/workspaces'
import type { ChatWorkspace } from '../../../conversation/workspace/useChatWorkspace'
import type { OrganizeRun } from '../openRuns'
import { finalizeOrganize } from '../plan/finalizeOrganize'
import type { OrganizeOutcome } from '../plan/finalizeOrganize'
import { noteOrganized, whileWriting } from './organizingTasks'

/** Takes the plan of one turn to the canvas. */
export async function layOutTurn(
  taskId: string,
  workspace: ChatWorkspace,
  run: OrganizeRun,
  place: number,
): Promise<OrganizeOutcome> {
  const turns = workspace.turns.slice(0, place + 1)
  const reply = turns.at(-1)!
  // The task was deleted meanwhile, or belongs to an account that has left.
  const mayCreate = () => workspaces.get(taskId) === workspace
  const source = { taskId, turns, reply, run, mayCreate }
  const outcome = await whileWriting(taskId, reply.id, () => finalizeOrganize(source))
  if (outcome.status === 'success') {
    noteOrganized(taskId, reply.id)
    outdateCanvasEditor(outcome.canvasId)
  }
  return outcome
}
