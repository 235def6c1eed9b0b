import { endHandlers } from './endHandlers'
import { modelHandler } from './modelHandler'
import { isRawFailure } from './rawFailure'
import { serviceHandlers } from './serviceHandlers'
import { endedWell } from './sources'
import type {
  ErrorActionType,
  TurnErrorContext,
  TurnErrorDeps,
  TurnErrorDescriptor,
  TurnErrorHandler,
} from './types'

/** An answer that ended well may speak of errors; only the raw text of one counts. */
function withoutSoundAnswer(context: TurnErrorContext): TurnErrorContext {
  const { lastErrorMessage, error, text = '' } = context
  const isSound = endedWell(context) && !lastErrorMessage && !error && !isRawFailure(text)
  return isSound ? { ...context, text: '' } : context
}

/** Decides in one place what a failed turn shows: the first handler that matches describes it. */
export function createTurnErrorChain(deps: TurnErrorDeps) {
  const byWords = [...serviceHandlers(deps), ...endHandlers(deps)]
  const turnErrorHandlers: TurnErrorHandler[] = [modelHandler(deps, byWords), ...byWords]
  return {
    turnErrorHandlers,
    resolveTurnError(
      context: TurnErrorContext,
    ): { handler: TurnErrorHandler; descriptor: TurnErrorDescriptor } | undefined {
      const judged = withoutSoundAnswer(context)
      const handler = turnErrorHandlers.find((one) => one.match(judged))
      return handler && { handler, descriptor: handler.describe(judged) }
    },
    /** The first handler that stands for an action; it knows the raw texts of its error. */
    findHandlerByAction: (type: ErrorActionType) =>
      turnErrorHandlers.find((handler) => handler.actionType === type),
  }
}

export type TurnErrorChain = ReturnType<typeof createTurnErrorChain>
