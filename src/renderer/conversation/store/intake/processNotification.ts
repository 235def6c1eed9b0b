/*
 * Turns each session notification into a frame and hands it to the part that applies it: user
 * messages, content, artifacts, usage, failures and ends of turns. The order of the checks carries
 * meaning: the past is kept out of a live answer first, then resets and ends are taken, and only
 * after them are repeated copies of the history dropped. A failure that the session reports waits
 * in the shared state until the end of a turn passes it to the lifecycle.
 */
import type { ReportedFailure } from '../../../../shared/errors/turn'
import type { SessionNotification } from '../../../../shared/session'
import { readFrame } from '../frame'
import type { Frame } from '../frame'
import type { TurnLifecycle } from '../lifecycle/turnLifecycle'
import { settleWaitingQuestions } from '../questions/waitingQuestions'
import type { ConversationState } from '../state'
import { readUsage } from '../usage'
import { fieldsOf, textOf } from '../wire'
import { CONTENT_KINDS } from './addChunk'
import type { ShownMessages } from './shownMessages'

export interface ProcessOptions {
  /** A user message that comes while a question waits is its answer. */
  detectAskUserAnswer?: boolean
  /** Called after every end of a turn, live or replayed. */
  onHistoryEndTurn?(stopReason: string, isHistory: boolean): void
}

export interface ProcessorParts {
  lifecycle: TurnLifecycle
  shown: ShownMessages
  takeUserMessage(frame: Frame, options: ProcessOptions): void
  addChunk(frame: Frame): void
  handleArtifactBroadcast(frame: Frame): void
  reset(): void
}

const TURN_BOUNDS = ['user_message_chunk', '__spindrel_session_end_turn']

/** What a session reports as the reason of its failure. */
function failureIn({ update, meta }: Frame): ReportedFailure | undefined {
  const own = fieldsOf(fieldsOf(update._meta)['spindrel-ext'])
  const status = meta.status ?? update.status ?? own.status
  const lastErrorMessage = textOf(meta.message, own.message, update.message)
  // An error without a message gives undefined, so the caller keeps the failure that it knew
  // before.
  return status === 'error' && lastErrorMessage
    ? { lastErrorMessage, trouble: meta.trouble }
    : undefined
}

const retryReasonOf = ({ update }: Frame): string | undefined =>
  update.status === 'retrying' ? textOf(update.message) : undefined

function warnOfPast(kind: string): void {
  if (TURN_BOUNDS.includes(kind))
    console.warn(`[useMessageStore] ${kind} of the history is ignored while a turn runs`)
}

/** The entry for everything that the host tells of a session. */
export function createNotificationProcessor(state: ConversationState, parts: ProcessorParts) {
  const { turns, currentTurn, lastEndTurnErrorMeta } = state
  const { lifecycle, shown, addChunk, reset } = parts

  function takeEnd({ update, meta, isHistory }: Frame, options: ProcessOptions): void {
    const stopReason = textOf(update.stopReason) ?? 'end_turn'
    const turn = currentTurn.value
    // Late updates read this flag: a replayed turn that has it stays open 3 seconds for its tail,
    // one without it closes again with no delay.
    if (turn && meta.synthetic) turn.syntheticEnded = true
    lifecycle.endTurn(stopReason, lastEndTurnErrorMeta.value)
    if (isHistory) {
      settleWaitingQuestions(turns, 'completed')
      shown.stopSkipping()
    }
    options.onHistoryEndTurn?.(stopReason, isHistory)
  }

  return (notification: SessionNotification, options: ProcessOptions = {}): void => {
    const frame = readFrame(notification)
    if (!frame) return
    const { kind, isHistory } = frame
    // The past has no place in an answer that is being written.
    if (isHistory && currentTurn.value && !currentTurn.value.isHistory) return warnOfPast(kind)
    if (kind === '__spindrel_history_reset') {
      // A reset counts only when it is replayed and no turn is current; otherwise it is swallowed
      // here.
      if (isHistory && !currentTurn.value) reset()
      return
    }
    if (kind === '__spindrel_session_end_turn') return takeEnd(frame, options)
    // Ask this once for a frame, as the answer also records its message and switches the skipping
    // on or off.
    if (shown.isRepeatedHistory(frame)) return
    switch (kind) {
      case 'user_message_chunk':
        return parts.takeUserMessage(frame, options)
      case 'session_info_update':
        lastEndTurnErrorMeta.value = failureIn(frame) ?? lastEndTurnErrorMeta.value
        // Any other status sets the reason back to undefined, so a retry hint doesn't outlast the
        // retry.
        if (currentTurn.value) currentTurn.value.retryReason = retryReasonOf(frame)
        if (!frame.update.notice) return
        break
      case '_spindrel-ext/artifact':
        return parts.handleArtifactBroadcast(frame)
      case 'usage_update':
        state.usage.value = readUsage(frame)
    }
    // With no current turn, a frame goes on only if its kind is in CONTENT_KINDS.
    if (currentTurn.value || CONTENT_KINDS.has(kind)) addChunk(frame)
  }
}
