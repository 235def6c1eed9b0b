import type { ChatTurn } from '../../chatTurn'
import { findBlock } from '../../store/blocks'

const isCancelled = (turn?: ChatTurn): turn is ChatTurn => turn?.stopReason === 'cancelled'

/** An agent tells of answers that a sign-out cut off as if their reader had stopped them. */
export function keepCutOffs(replaced: ChatTurn[], turns: ChatTurn[]): void {
  for (const [place, turn] of turns.entries()) {
    const known = replaced[place]
    const reason = isCancelled(known) && findBlock(known, 'error', () => true)
    if (!reason || !isCancelled(turn)) continue
    turn.blocks.push(reason)
    turn.status = 'error'
  }
}
