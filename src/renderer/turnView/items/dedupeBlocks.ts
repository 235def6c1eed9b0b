/*
 * Removes from a turn's blocks what agents report twice. Older reports of a call go first, then
 * the interruption mark is cut from the end of texts, and repeated texts and thoughts go last. The
 * mark has to go before that comparison, since a text that still ends in it would hardly match the
 * start of the earlier one.
 */
import type { TurnBlock } from '../../conversation/chatTurn'

type ProseBlock = Extract<TurnBlock, { type: 'text' | 'thinking' }>

const INTERRUPTED_MARKER = 'Interrupted by user'
/** Shorter texts may well be said twice. */
const CONTENT_DUP_MIN_LENGTH = 20

export const isInterruptedMark = (block: TurnBlock): boolean =>
  block.type === 'text' && block.content === INTERRUPTED_MARKER

/** A call that was reported again shows at its newest place. */
function lastOfEachCall(blocks: TurnBlock[]): TurnBlock[] {
  const newest = new Map<string, TurnBlock>()
  for (const block of blocks)
    if (block.type === 'tool_call' && block.toolCallId) newest.set(block.toolCallId, block)
  // Compared by identity, so just the newest report of a call passes; calls without an id can't be
  // matched and stay.
  return blocks.filter(
    (block) =>
      block.type !== 'tool_call' || !block.toolCallId || newest.get(block.toolCallId) === block,
  )
}

function stripInterruptedTail(block: TurnBlock): TurnBlock {
  if (block.type !== 'text') return block
  const text = block.content.trimEnd()
  if (!text.endsWith(INTERRUPTED_MARKER)) return block
  const content = text.slice(0, -INTERRUPTED_MARKER.length).trimEnd()
  // A block with nothing but the mark keeps it, so that visibleBlocks can recognise it and leave
  // it out.
  return content ? { ...block, content } : block
}

function isContentDuplicateOfLater(earlier: ProseBlock, later: ProseBlock): boolean {
  // A text that is still being written may yet go on past the earlier one.
  if (earlier.isOpen || earlier.isStreaming || later.isStreaming) return false
  if ((earlier.parentToolUseId ?? null) !== (later.parentToolUseId ?? null)) return false
  const lengths = [earlier, later].map(({ content }) => content.trimEnd().length)
  // The later text goes when the earlier one begins with it; one that adds words stays. Both need
  // 20 signs, so a second 'Done.' is kept.
  return Math.min(...lengths) >= CONTENT_DUP_MIN_LENGTH && earlier.content.startsWith(later.content)
}

/** Agents send some texts again when they finish; each is compared with the one of its kind before it. */
function withoutRepeats(blocks: TurnBlock[]): TurnBlock[] {
  const previous: { text?: ProseBlock; thinking?: ProseBlock } = {}
  return blocks.filter((block) => {
    if (block.type !== 'text' && block.type !== 'thinking') return true
    const earlier = previous[block.type]
    // Set even when the block is dropped, so a third copy is compared with the second.
    previous[block.type] = block
    return !earlier || !isContentDuplicateOfLater(earlier, block)
  })
}

export const dedupeBlocks = (blocks: TurnBlock[]): TurnBlock[] =>
  withoutRepeats(lastOfEachCall(blocks).map(stripInterruptedTail))
