import type { ChatTurn } from '../../chatTurn'
import { blocksOf } from '../blocks'
import { closeOpenText, closeOpenThinking } from '../prose/proseBlocks'
import { isRunning } from '../tools/isRunning'

/** Leaves nothing in a turn that looks as if it were still going on. */
export function settleBlocks(turn: ChatTurn, toolStatus: 'completed' | 'cancelled'): void {
  delete turn.retryReason
  closeOpenText(turn)
  closeOpenThinking(turn)
  for (const call of blocksOf(turn, 'tool_call', isRunning)) call.status = toolStatus
  for (const { entries } of blocksOf(turn, 'plan'))
    for (const entry of entries) if (entry.status === 'in_progress') entry.status = 'completed'
}

/** A turn that is only kept can't be running any more. */
export function settleStoredTurn(turn: ChatTurn): void {
  if (turn.status === 'streaming') {
    turn.status = 'completed'
    turn.stopReason ??= 'end_turn'
  }
  settleBlocks(turn, 'completed')
}
