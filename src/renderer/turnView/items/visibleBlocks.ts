import type { TurnBlock } from '../../conversation/chatTurn'
import { isContextLengthError } from '../../../shared/errors/contextLength'
import { isRawFailure } from '../../../shared/errors/turn/rawFailure'
import { isInterruptedMark } from './dedupeBlocks'

/** An answer that only speaks of this error is no such text. */
export const isContextLengthText = (block: TurnBlock): boolean =>
  block.type === 'text' &&
  isRawFailure(block.content) &&
  isContextLengthError(undefined, block.content)

const parentOf = (block: TurnBlock) => ('parentToolUseId' in block && block.parentToolUseId) || ''

/** Leaves out raw failures beside real content, and what a sub-agent wrote while its caller says more. */
export function visibleBlocks(blocks: TurnBlock[]): TurnBlock[] {
  const hasOtherContent = blocks.some(({ type }) => type !== 'text' && type !== 'error')
  const calls = new Set(
    blocks.flatMap((block) => (block.type === 'tool_call' && block.toolCallId) || []),
  )
  const isNested = (block: TurnBlock) => calls.has(parentOf(block))
  const isWritten = (block: TurnBlock) =>
    !isInterruptedMark(block) && !(hasOtherContent && isContextLengthText(block))
  const hasTopLevelText = blocks.some(
    (block) =>
      block.type === 'text' && block.content.trim() && isWritten(block) && !isNested(block),
  )
  return blocks.filter(
    (block) => isWritten(block) && !(isNested(block) && (block.type !== 'text' || hasTopLevelText)),
  )
}
