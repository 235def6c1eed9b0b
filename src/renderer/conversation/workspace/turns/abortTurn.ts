import { findWaitingQuestion, settleWaitingQuestions } from '../../store/questions/waitingQuestions'
import type { TurnParts } from './turnParts'

/** Stops the running turn. It is over at once, so that the next message can follow. */
export function createAbort(parts: TurnParts) {
  const { store, isPrompting, runs, session, onEnd } = parts
  /** Rejects when the agent could not be told. */
  return async (): Promise<void> => {
    const isRunning = isPrompting.value || store.currentTurn.value !== undefined
    const isOpen = isRunning || findWaitingQuestion(store.turns) !== undefined
    parts.onAbort(isRunning, isOpen)
    // Sent before anything else can be, since it names no turn.
    const cancelled = session.cancel()
    runs.stop()
    store.endTurn('cancelled')
    settleWaitingQuestions(store.turns, 'cancelled')
    store.cancelPendingApprovals()
    if (isOpen) onEnd?.('cancelled')
    await cancelled
  }
}
