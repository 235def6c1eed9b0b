import { resolveCaughtError } from '../../../../shared/errors/turn'
import { turnErrorDeps, turnErrors } from '../../turnErrors'
import type { TaskSession } from '../session/taskSession'
import type { WorkspaceContext } from '../types'
import type { TurnRuns } from './turnRuns'

/** Fails an answer that an earlier page has asked for, and of which this one would never hear the end. */
export function createFollowedAnswer(
  { store, isPrompting, isPromptSent, onTurnEnd }: WorkspaceContext,
  runs: TurnRuns,
  session: () => TaskSession,
) {
  return (): void => {
    if (runs.hasSent() || !isPrompting.value) return
    isPrompting.value = isPromptSent.value = false
    const lost = new Error('connection closed')
    const { message, code, action } = resolveCaughtError(turnErrorDeps, turnErrors, lost)
    store.errorTurn(message, code, action)
    onTurnEnd('error')
    session().noteBehind()
  }
}
