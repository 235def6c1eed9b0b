/*
 * Stands in for operations of the message store. Those that would have to keep an answer, an
 * approval or cached turns throw, so that nothing is lost in silence; the others do nothing, so
 * that their callers run on.
 */
import type { ApprovalBlockRecord, ChatTurn, TurnArtifact } from '../chatTurn'

const notYet = (what: string): never => {
  throw new Error(`The message store has no ${what} yet`)
}

/** Operations that the message store is getting these days; its own take their place. */
export const storeToCome = {
  answerAskUser: (_blockId: string, _answer: string, _answers?: Record<string, string>): void =>
    notYet('answers'),
  skipAskUser: (_blockId: string): void => notYet('answers'),
  setApprovalStatus: (
    _requestId: string,
    _status: ApprovalBlockRecord['status'],
    _error?: string,
  ): void => notYet('approvals'),
  hydrate: (_turns: ChatTurn[]): void => notYet('cached turns'),
  cancelPendingApprovals: (): void => {},
  refreshAllTurnImageUrls: async (): Promise<void> => {},
  waitForWidgetWrites: async (): Promise<void> => {},
  mergeSessionArtifacts: (_artifacts: TurnArtifact[], _turn?: ChatTurn): void => {},
  // Zero tells the caller that no artifact was removed; the predicate is never asked.
  pruneMissingArtifacts: (_isMissing: (path: string) => boolean): number => 0,
}
