import type { ChatTurn } from '../../chatTurn'
import { settleStoredTurn } from '../../store/lifecycle/settleBlocks'

/** A copy of a turn from its text, in which nothing looks as if it were still running. */
export function readSettled(text: string): ChatTurn {
  const copy = JSON.parse(text) as ChatTurn
  settleStoredTurn(copy)
  return copy
}

/** Its message is kept elsewhere until the agent is known to have it. */
export const isUnanswered = ({ status, blocks, isHistory }: ChatTurn) =>
  status === 'streaming' && blocks.length === 0 && !isHistory
