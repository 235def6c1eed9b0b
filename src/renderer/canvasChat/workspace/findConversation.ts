import type { TaskType } from '../../../shared/taskType'
import { getCanvasRuntime } from '../../canvasData/canvasRequests'
import type { CanvasRuntimeBinding } from '../../canvasData/records'
import { resolveCanvasTaskType } from '../../tasks/taskTypes'
import { readCanvasChatted } from './chattedFlag'
import type { CanvasChatState } from './types'

async function findBinding({ canvasId, session }: CanvasChatState): Promise<CanvasRuntimeBinding> {
  const bound = await getCanvasRuntime(canvasId)
  if (bound.corvale_session_id) return bound
  // One that the backend could not take yet.
  return (await window.api.sandbox.getWaitingBinding(session.getSessionKey())) ?? bound
}

/**
 * Learns where the canvas's agent runs, and answers whether they have talked.
 * @param wanted where the user wants it to run, as long as nothing has settled that
 */
export async function findConversation(
  state: CanvasChatState,
  wanted?: TaskType,
): Promise<boolean> {
  const binding = await findBinding(state)
  const { runtime_mode: runtimeMode = '', sandbox_id: sandboxId, corvale_session_id } = binding
  state.canvasRuntimeMode.value = runtimeMode
  state.canvasHasSession.value = readCanvasChatted(state.canvasId)
  const isUnknownMode = runtimeMode !== '' && !['local', 'cloud'].includes(runtimeMode)
  state.sessionTaskType.value =
    (!runtimeMode && wanted) ||
    (isUnknownMode ? 'local' : resolveCanvasTaskType({ runtimeMode, sandboxId }))
  return Boolean(corvale_session_id)
}
