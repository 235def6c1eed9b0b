/*
 * Gives each task one workspace, built on first request and shared through `workspaces` until it
 * is released. The workspace reports the end of a turn back here, which frees the task's slot,
 * records the outcome and may import skills.
 */
import { importStraySkills } from '../../skills/installed/importStraySkills'
import { resolveTaskType } from '../../tasks/taskTypes'
import { useTaskStore } from '../../tasks/useTaskStore'
import { recordOutcome } from '../workspace/taskOutcome'
import type { TurnOutcome } from '../workspace/types'
import { useChatWorkspace } from '../workspace/useChatWorkspace'
import type { ChatWorkspace } from '../workspace/useChatWorkspace'
import { turnSlots } from './turnSlots'
import { releaseAll, releaseWorkspace, workspaces } from './workspaces'

function workspaceFor(taskId: string): ChatWorkspace {
  const known = workspaces.get(taskId)
  if (known) return known
  const onTurnEnd = (outcome: TurnOutcome) => {
    turnSlots.release(taskId)
    recordOutcome(taskId, outcome)
    // Looked up when the turn ends, since the workspace can outlive what the store said at its
    // creation.
    const isLocal = resolveTaskType(useTaskStore().getById(taskId)) === 'local'
    if (isLocal && outcome !== 'waiting_user') void importStraySkills(taskId)
  }
  const workspace = useChatWorkspace({ sessionId: taskId, onTurnEnd })
  workspaces.set(taskId, workspace)
  return workspace
}

/** The conversations of the page, one for each task, whichever page asks for them. */
export const useChatSessions = () => ({ workspaceFor, releaseWorkspace, releaseAll })
