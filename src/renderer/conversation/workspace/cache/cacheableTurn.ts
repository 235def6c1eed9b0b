import { toRaw } from 'vue'
import type { ChatTurn } from '../../chatTurn'
import { settleStoredTurn } from '../../store/lifecycle/settleBlocks'

/** A copy of plain data, in which nothing looks as if it were still running. */
export function toCacheableTurn(turn: ChatTurn): ChatTurn {
  const copy = JSON.parse(JSON.stringify(toRaw(turn))) as ChatTurn
  settleStoredTurn(copy)
  return copy
}

/** Its message is kept elsewhere until the agent is known to have it. */
const isUnanswered = ({ status, blocks, isHistory }: ChatTurn) =>
  status === 'streaming' && blocks.length === 0 && !isHistory

/** Empty also when a turn can't be copied: half a conversation must not replace a stored one. */
export function serializeTurns(turns: ChatTurn[]): ChatTurn[] {
  try {
    return turns.filter((turn) => !isUnanswered(turn)).map(toCacheableTurn)
  } catch {
    return []
  }
}
