import { reportBusiness } from '../../../reporting/bizTracker'
import { findWaitingQuestion, settleWaitingQuestions } from '../../store/questions/waitingQuestions'
import type { TurnFiles } from '../files/turnFiles'
import type { WorkspaceContext } from '../types'
import type { TurnRuns } from './turnRuns'

/** Stops the running turn. It is over at once, so that the next message can follow. */
export function createAbort(workspace: WorkspaceContext, runs: TurnRuns, files: TurnFiles) {
  const { store, taskId, isPrompting, onTurnEnd } = workspace
  return async (): Promise<void> => {
    const isRunning = isPrompting.value || store.currentTurn.value !== undefined
    const isOpen = isRunning || findWaitingQuestion(store.turns) !== undefined
    const session_id = taskId()
    reportBusiness({ name: 'chat_abort', session_id, had_running_turn: isRunning })
    // Sent before anything else can be, since it names no turn.
    const cancelled = window.api?.sandbox.cancel(session_id)
    runs.stop()
    store.endTurn('cancelled')
    settleWaitingQuestions(store.turns, 'cancelled')
    store.cancelPendingApprovals()
    void files.reconcileSideEffectArtifacts()
    if (isOpen) onTurnEnd('cancelled')
    await cancelled?.catch((error: unknown) => {
      console.warn('[useChatWorkspace] cancel failed:', error)
    })
  }
}
