import { resolveCaughtError } from '../../../../shared/errors/turn'
import { AGENT_LOST, isHistory } from '../../../../shared/session'
import type { SessionNotification } from '../../../../shared/session'
import type { ProcessOptions } from '../../store/intake/processNotification'
import { turnErrorDeps, turnErrors } from '../../turnErrors'
import type { WorkspaceState } from '../types'
import type { MessageStore } from '../../store/useMessageStore'
import type { HistoryTail } from './historyTail'
import { followAgent, WORKING_KINDS } from './promptingFlags'

export const END_TURN = '__spindrel_session_end_turn'

interface TakerParts extends Pick<WorkspaceState, 'isPrompting' | 'isPromptSent'> {
  store: MessageStore
  tail: HistoryTail
  /** This page has sent something, and so knows itself when it is answered. */
  hasSent(): boolean
  noteReceived?(): void
  /** Nothing more is heard of an answer that an earlier page has asked for. */
  onLost(): void
}

/** Gives a conversation's frames to its store, apart from what is left of a turn before. */
export function createFrameTaker(parts: TakerParts) {
  const { store, tail, isPrompting, isPromptSent, hasSent, noteReceived } = parts

  /** Whoever asked for the answer hears of it by the request. */
  function fail(): void {
    if (hasSent() || !isPrompting.value) return
    isPrompting.value = isPromptSent.value = false
    const lost = new Error('connection closed')
    const { message, code, action } = resolveCaughtError(turnErrorDeps, turnErrors, lost)
    store.errorTurn(message, code, action)
    parts.onLost()
  }

  return (
    frame: SessionNotification,
    onHistoryEndTurn?: ProcessOptions['onHistoryEndTurn'],
  ): void => {
    const kind = frame.update?.sessionUpdate
    if (kind === AGENT_LOST) return fail()
    const isPast = isHistory(frame)
    const isStale = store.isStaleLiveChunk(frame)
    if (!isPast) {
      if (!isStale) tail.noteAgentHeard()
      if (!isStale && WORKING_KINDS.has(kind)) noteReceived?.()
      if (!hasSent() && (!isStale || kind === END_TURN)) followAgent(parts, kind)
    }
    const isOfTurnBefore = hasSent() && isPrompting.value && (isStale || !isPromptSent.value)
    if (kind === END_TURN && isOfTurnBefore)
      return console.warn('[useChatWorkspace] 忽略连接阶段的 end_turn（本轮 prompt 尚未发出）')
    store.processNotification(frame, { detectAskUserAnswer: true, onHistoryEndTurn })
    // It was stopped before its agent told of it, and nobody else would end it.
    const isStopped = !isPast && kind === 'user_message_chunk' && !isPrompting.value
    if (isStopped && store.currentTurn.value) store.endTurn('cancelled')
  }
}
