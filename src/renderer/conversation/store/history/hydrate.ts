import type { ChatTurn } from '../../chatTurn'
import { settleBlocks } from '../lifecycle/settleBlocks'
import { collapseReplays } from './collapseReplays'

/** Turns of a cache as a conversation shows them: none is still going on. */
export function settledTurns(cached: ChatTurn[]): ChatTurn[] {
  const turns = collapseReplays(cached)
  for (const turn of turns) {
    if (turn.status === 'streaming') {
      turn.status = 'completed'
      turn.stopReason ??= 'end_turn'
    }
    settleBlocks(turn, 'completed')
  }
  return turns
}
