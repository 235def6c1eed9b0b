/*
 * Decides what a chat shows when a send throws or a turn stops. Both entries first leave alone a
 * turn that already ended in error. A thrown error goes through resolveCaughtError, with a general
 * description for the unknown; a stop ends the turn first and then asks the chain for a known
 * cause. All changes go through the chat's own functions.
 */
import type { TaskType } from '../../taskType'
import { extractErrorText } from '../errorText'
import { isNode } from '../errorNodes'
import { actionOf } from './actions'
import { resolveCaughtError, SEND_FAILED_MESSAGE } from './caughtError'
import type { CaughtErrorResult } from './caughtError'
import type { TurnErrorChain } from './chain'
import { getAcpErrorDescriptor } from './protocolErrors'
import type { ErrorAction, ReportedFailure, TurnErrorDeps } from './types'

/** What a chat hands over of its message store. */
export interface TurnErrorCollaborators {
  /**
   * Read again after endTurn, so it has to give the present status.
   */
  turns(): Array<{ status: string }>
  getCurrentTurn(): object | undefined
  endTurn(stopReason: string, reported?: ReportedFailure): void
  errorTurn(message: string, code?: string, action?: ErrorAction, actions?: ErrorAction[]): void
  onSessionExpired(): void
  getTaskType(): TaskType
  /** What this conversation's own session reported last. */
  getLastEndTurnError(): ReportedFailure | undefined
}

/**
 * In JSON-RPC -32603 is any internal error, so the code alone proves nothing; the raw words or the
 * message shown must confirm it.
 */
function isSessionExpired(error: unknown, shown: CaughtErrorResult): boolean {
  if (!isNode(error) || Number(error.code) !== -32603) return false
  const raw = String(error._rawMessage ?? error.message ?? '').toLowerCase()
  return raw.includes('session not bound') || /会话已失效|重建会话/.test(shown.message)
}

/** How a chat ends its turns when a send fails or the agent stops. */
export function useTurnErrorHandling(
  deps: TurnErrorDeps,
  chain: TurnErrorChain,
  chat: TurnErrorCollaborators,
) {
  // A function, because endTurn may change the status between two readings.
  const lastStatus = () => chat.turns().at(-1)?.status
  /** The notification stream has shown the failure already. */
  const alreadyEndedInError = () => !chat.getCurrentTurn() && lastStatus() === 'error'

  // Text comes from a string error or an error's message; extractErrorText is used when that
  // message is not a string.
  function showUnknown(error: unknown): void {
    const raw = typeof error === 'string' ? error : isNode(error) ? error.message : ''
    const text = typeof raw === 'string' ? raw : extractErrorText(error)
    const { neutralMessage, action, actions } = getAcpErrorDescriptor(deps.t, undefined, text)
    const labelled = actions.map((type) =>
      type === 'rebuild_sandbox'
        ? { type, label: deps.t('chat.page.rebuildAction') }
        : actionOf(deps.t, type),
    )
    chat.errorTurn(neutralMessage, undefined, action, labelled)
  }

  return {
    handlePromptCatch(error: unknown): void {
      if (alreadyEndedInError()) return
      const provider = chat.getTaskType()
      const shown = resolveCaughtError(deps, chain, error, SEND_FAILED_MESSAGE, provider)
      // Neither code nor action means that no known cause was found.
      if (!shown.code && !shown.action) return showUnknown(error)
      chat.errorTurn(shown.message, shown.code, shown.action)
      // Comes after errorTurn, so the failure is on the turn before the chat hears of the lost
      // session.
      if (isSessionExpired(error, shown)) chat.onSessionExpired()
    },

    finalizeTurnOnEnd(stopReason: string): void {
      if (alreadyEndedInError()) return
      const reported = chat.getLastEndTurnError()
      chat.endTurn(stopReason, reported)
      // Stops when endTurn itself left an error, when there is no reason, or when the turn ended
      // well. "max_tokens" goes on to the chain.
      if (lastStatus() === 'error' || !stopReason || /^(end_turn|cancelled)$/.test(stopReason))
        return
      const provider = chat.getTaskType()
      // A missing report spreads to nothing, so the stop reason and provider are then judged
      // alone.
      const known = chain.resolveTurnError({ stopReason, ...reported, provider })?.descriptor
      if (known) chat.errorTurn(known.message, known.code, known.action, known.actions)
    },
  }
}
