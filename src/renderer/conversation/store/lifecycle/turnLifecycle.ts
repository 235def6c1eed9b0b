import type { ErrorAction } from '../../../../shared/errors/turn'
import type { ChatTurn } from '../../chatTurn'
import type { ChatErrorSnapshot } from '../../diagnostics/chatErrorSnapshot'
import type { MessageStoreOptions } from '../options'
import type { ConversationState } from '../state'
import { createTurnEnd } from './endTurn'
import { failTurn, lastTurnToFail } from './failTurn'
import { newTurn } from './newTurn'
import { showStoredError } from './storedError'

export interface LifecycleHooks {
  /** A turn is there for what was held back without one. */
  started(): void
  /** The last chance to add something to the turn. */
  ending(): void
  collectArtifacts(turn: ChatTurn): void
}

/** Opens, settles and fails turns. */
export function createTurnLifecycle(
  { turns, currentTurn }: ConversationState,
  options: MessageStoreOptions,
  hooks: LifecycleHooks,
) {
  const settle = createTurnEnd(options, hooks.collectArtifacts)
  return {
    /** Doesn't end a turn that is still running; the caller does that first. */
    startTurn(...message: Parameters<typeof newTurn>): ChatTurn {
      turns.push(newTurn(...message))
      const turn = (currentTurn.value = turns.at(-1)!)
      hooks.started()
      return turn
    },

    endTurn(stopReason: string, lastErrorMessage?: string): void {
      const turn = currentTurn.value
      if (!turn) return
      hooks.ending()
      settle(turn, stopReason, lastErrorMessage)
      currentTurn.value = undefined
    },

    errorTurn(message: string, code?: string, action?: ErrorAction, actions?: ErrorAction[]): void {
      hooks.ending()
      const turn = currentTurn.value ?? lastTurnToFail(turns)
      if (turn) failTurn(turn, { message, code, action, actions })
      currentTurn.value = undefined
    },

    /** False when there is nothing to show, or it is shown already. */
    hydrateErrorEntry: (snapshot?: ChatErrorSnapshot): boolean => showStoredError(turns, snapshot),
  }
}

export type TurnLifecycle = ReturnType<typeof createTurnLifecycle>
