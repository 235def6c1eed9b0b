import type { ErrorAction, ReportedFailure } from '../../../../shared/errors/turn'
import type { ChatTurn } from '../../chatTurn'
import type { ChatErrorSnapshot } from '../../diagnostics/chatErrorSnapshot'
import type { MessageStoreOptions } from '../options'
import type { ConversationState } from '../state'
import { createTurnEnd } from './endTurn'
import { failTurn, lastTurnToFail } from './failTurn'
import { newTurn } from './newTurn'
import { showStoredError } from './storedError'

export interface LifecycleHooks {
  starting(): void
  /** The last chance to add something to the turn. */
  ending(): void
  collectFiles(turn: ChatTurn): void
}

/** Opens, settles and fails turns. */
export function createTurnLifecycle(
  { turns, currentTurn, lastEndTurnErrorMeta }: ConversationState,
  options: MessageStoreOptions,
  hooks: LifecycleHooks,
) {
  const settle = createTurnEnd(options, hooks.collectFiles)

  function leaveTurn(): void {
    currentTurn.value = undefined
    lastEndTurnErrorMeta.value = undefined
  }

  return {
    /** Doesn't end a turn that is still running; the caller does that first. */
    startTurn(...message: Parameters<typeof newTurn>): ChatTurn {
      hooks.starting()
      leaveTurn()
      turns.push(newTurn(...message))
      return (currentTurn.value = turns.at(-1)!)
    },

    endTurn(stopReason: string, reported?: ReportedFailure): void {
      const turn = currentTurn.value
      if (!turn) return
      hooks.ending()
      settle(turn, stopReason, reported)
      leaveTurn()
    },

    errorTurn(message: string, code?: string, action?: ErrorAction, actions?: ErrorAction[]): void {
      hooks.ending()
      const turn = currentTurn.value ?? lastTurnToFail(turns)
      if (turn) {
        failTurn(turn, { message, code, action, actions })
        hooks.collectFiles(turn)
      }
      leaveTurn()
    },

    /** Its agent never had it; whoever keeps the message shows it. */
    withdrawTurn(turn: ChatTurn): void {
      const index = turns.findIndex(({ id }) => id === turn.id)
      if (index >= 0) turns.splice(index, 1)
    },

    /** False when there is nothing to show, or it is shown already. */
    hydrateErrorEntry: (snapshot?: ChatErrorSnapshot): boolean => showStoredError(turns, snapshot),
  }
}

export type TurnLifecycle = ReturnType<typeof createTurnLifecycle>
