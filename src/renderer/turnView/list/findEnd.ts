import type { ChatTurn } from '../../conversation/chatTurn'
import { estimateHeight } from './estimateHeight'

/** The turn from which on a conversation fills the window with its end. */
export function findEnd(turns: ChatTurn[]): number {
  let start = turns.length
  for (let height = 0; start > 0 && height < innerHeight; height += estimateHeight(turns[start]!))
    start--
  return start
}
