/*
 * Closes a turn: it gathers the facts, asks for the failure that fits them, then either replaces
 * the blocks with an error or settles them and sets the final status. Reports go out last, when
 * the turn has its final shape.
 */
import type { ReportedFailure, TurnErrorDescriptor } from '../../../../shared/errors/turn'
import { isRawFailure } from '../../../../shared/errors/turn/rawFailure'
import type { ChatTurn, TurnStatus } from '../../chatTurn'
import { turnErrors } from '../../turnErrors'
import { cancelApprovals } from '../approvals'
import { findBlock } from '../blocks'
import type { MessageStoreOptions } from '../options'
import { skipWaitingQuestions } from '../questions/waitingQuestions'
import { errorBlock } from './errorBlock'
import { settleBlocks } from './settleBlocks'
import { turnFacts } from './turnFacts'
import type { TurnFacts } from './turnFacts'
import { createTurnReports } from './turnReports'

function statusAtEnd(turn: ChatTurn, stopReason: string, facts: TurnFacts): TurnStatus {
  // Comes before the search for a waiting question: a cancelled turn with one is 'cancelled',
  // while after 'end_turn' the same turn is 'waiting_user'.
  if (stopReason === 'cancelled') return 'cancelled'
  if (findBlock(turn, 'ask_user', ({ status }) => status === 'waiting')) return 'waiting_user'
  const isEmpty = !facts.hasSubstantialContent && !facts.hasVisibleContent && !facts.hasThoughts
  // A replayed turn that ended with 'end_turn' and holds nothing counts as stopped; a live one
  // like it is 'completed'.
  return turn.isHistory && stopReason === 'end_turn' && isEmpty ? 'cancelled' : 'completed'
}

/** Settles a turn, and shows what went wrong in it. */
export function createTurnEnd(
  options: MessageStoreOptions,
  collectFiles: (turn: ChatTurn) => void,
) {
  const { reportTurnError, reportChatTexts } = createTurnReports(options)

  const showError = (turn: ChatTurn, shown: TurnErrorDescriptor, rawMessage = '') => {
    turn.blocks.push(errorBlock({ ...shown, rawMessage }))
    turn.status = 'error'
  }

  return (turn: ChatTurn, stopReason: string, reported: ReportedFailure = {}): void => {
    // Read before the blocks change, since the text is still needed for the raw message and the
    // reports.
    const facts = turnFacts(turn)
    const { text, hasSubstantialContent, hasVisibleContent } = facts
    const failure = turnErrors.resolveTurnError({
      text,
      stopReason,
      ...reported,
      hasSubstantialContent,
      hasVisibleContent,
      provider: options.getTaskType?.(),
    })
    turn.stopReason = stopReason
    turn.endedAt = Date.now()
    // An answer that broke off stays: only the raw text of a failure gives way to its explanation.
    const isAnswer = Boolean(reported.lastErrorMessage && text) && !isRawFailure(text)
    if (failure?.handler.strategy === 'replace' && !isAnswer) {
      turn.blocks.length = 0
      // This branch doesn't call settleBlocks, which would otherwise remove the reason.
      delete turn.retryReason
      showError(turn, failure.descriptor, text)
    } else {
      turn.status = statusAtEnd(turn, stopReason, facts)
      settleBlocks(turn, stopReason === 'cancelled' ? 'cancelled' : 'completed')
      cancelApprovals(turn)
      if (stopReason === 'cancelled') skipWaitingQuestions(turn)
      // Must follow statusAtEnd, as it overwrites that status with 'error' and puts the error
      // block after the answer.
      if (failure) showError(turn, failure.descriptor)
      collectFiles(turn)
    }
    if (failure) reportTurnError(turn, failure.handler.name, failure.descriptor)
    reportChatTexts(turn, text)
  }
}
