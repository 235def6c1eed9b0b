import { isHistory } from '../../../../shared/session'
import type { SessionNotification } from '../../../../shared/session'
import { diagChatReplay, digestTurns } from '../../diagnostics/chatReplayDiag'
import { outcomeOf, recordOutcome } from '../taskOutcome'
import type { WorkspaceContext } from '../types'
import type { HistoryTail } from './historyTail'
import { createFrameTaker, END_TURN } from './takeFrame'

export interface DispatchParts {
  /** The agent's own name of the session. */
  sessionId(): string
  tail: HistoryTail
  /** This page has sent something, and so knows itself when it is answered. */
  hasSent(): boolean
  noteReceived(): void
  /** An answer that an earlier page had asked for goes on without this one. */
  catchUp(): void
  saveLater(): void
}

/** Gives a frame of this conversation to its store, and to whoever follows the agent's work. */
export function createFrameDispatch(workspace: WorkspaceContext, parts: DispatchParts) {
  const { taskId, store, isPrompting } = workspace
  const { sessionId, hasSent, saveLater } = parts
  const take = createFrameTaker({
    ...workspace,
    ...parts,
    onLost() {
      workspace.onTurnEnd('error')
      parts.catchUp()
    },
  })

  function onEndTurn(stopReason: string, isPast: boolean): void {
    const outcome = stopReason === 'error' ? 'error' : outcomeOf(store.turns.at(-1))
    // What ended long ago says nothing of a task that is at work.
    if (!isPast || !isPrompting.value)
      recordOutcome(taskId(), outcome, { isPast, keepsTime: isPast || !hasSent() })
    saveLater()
  }

  return (frame: SessionNotification): void => {
    const kind = frame.update?.sessionUpdate
    const isPast = isHistory(frame)
    if (isPast && (kind === END_TURN || kind === 'user_message_chunk'))
      diagChatReplay('history-frame', {
        key: taskId(),
        sessionUpdate: kind,
        frameSessionId: frame.sessionId,
        currentAcpSessionId: sessionId(),
        metaSource: frame._meta ? '_meta' : 'meta',
        storeTurnCount: store.turns.length,
        turns: digestTurns(store.turns),
      })
    take(frame, onEndTurn)
  }
}
