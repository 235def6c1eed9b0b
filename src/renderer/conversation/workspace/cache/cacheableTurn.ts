import { toRaw } from 'vue'
import type { ChatTurn, TurnBlock } from '../../chatTurn'

function settleBlock(block: TurnBlock): void {
  switch (block.type) {
    case 'text':
    case 'thinking':
      block.isStreaming = block.isOpen = false
      break
    case 'tool_call':
      if (block.status === 'pending' || block.status === 'in_progress') block.status = 'completed'
      break
    case 'plan':
      for (const entry of block.entries)
        if (entry.status === 'in_progress') entry.status = 'completed'
  }
}

/** A copy of plain data, in which nothing looks as if it were still running. */
export function toCacheableTurn(turn: ChatTurn): ChatTurn {
  const copy = JSON.parse(JSON.stringify(toRaw(turn))) as ChatTurn
  if (copy.status === 'streaming') {
    copy.status = 'completed'
    copy.stopReason ??= 'end_turn'
  }
  copy.blocks.forEach(settleBlock)
  return copy
}

/** Empty also when a turn can't be copied: half a conversation must not replace a stored one. */
export function serializeTurns(turns: ChatTurn[]): ChatTurn[] {
  try {
    return turns.map(toCacheableTurn)
  } catch {
    return []
  }
}
