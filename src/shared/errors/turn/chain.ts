import { endHandlers } from './endHandlers'
import { serviceHandlers } from './serviceHandlers'
import type {
  ErrorActionType,
  TurnErrorContext,
  TurnErrorDeps,
  TurnErrorDescriptor,
  TurnErrorHandler,
} from './types'

/** An error text that an agent wrote as its answer is short; longer answers only mention errors. */
const ERROR_TEXT_MAX_LENGTH = 600

function withoutFinishedAnswer(context: TurnErrorContext): TurnErrorContext {
  const { stopReason, lastErrorMessage, error, text = '' } = context
  const isFinished = stopReason === 'end_turn' && !lastErrorMessage && !error
  return isFinished && text.trim().length > ERROR_TEXT_MAX_LENGTH
    ? { ...context, text: '' }
    : context
}

/** Decides in one place what a failed turn shows: the first handler that matches describes it. */
export function createTurnErrorChain(deps: TurnErrorDeps) {
  const turnErrorHandlers: TurnErrorHandler[] = [...serviceHandlers(deps), ...endHandlers(deps)]
  return {
    turnErrorHandlers,
    resolveTurnError(
      context: TurnErrorContext,
    ): { handler: TurnErrorHandler; descriptor: TurnErrorDescriptor } | undefined {
      const judged = withoutFinishedAnswer(context)
      const handler = turnErrorHandlers.find((one) => one.match(judged))
      return handler && { handler, descriptor: handler.describe(judged) }
    },
    /** The first handler that stands for an action; it knows the raw texts of its error. */
    findHandlerByAction: (type: ErrorActionType) =>
      turnErrorHandlers.find((handler) => handler.actionType === type),
  }
}

export type TurnErrorChain = ReturnType<typeof createTurnErrorChain>
