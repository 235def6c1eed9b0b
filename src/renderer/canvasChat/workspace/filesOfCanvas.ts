import { followFiles } from '../../conversation/artifacts/followFiles'
import { workspaceOf } from '../../conversation/artifacts/taskWorkspace'
import { registerTaskType } from '../../tasks/localTasks'
import type { CanvasChatState } from './types'

/** Puts the turns' records of their files right: a past also tells of those that are gone. */
export async function followFilesOfCanvas(state: CanvasChatState): Promise<void> {
  const { session, sessionTaskType, store, isPrompting } = state
  await store.waitForWidgetWrites()
  if (store.turns.every(({ artifacts }) => artifacts.length === 0)) return
  registerTaskType(session.getSessionKey(), sessionTaskType.value)
  const listing = await workspaceOf(session.hostKey() ?? '').list()
  // It may have written since, or have gone to another canvas.
  if (listing && !isPrompting.value && session.isHeld()) followFiles(store.turns, listing)
}
