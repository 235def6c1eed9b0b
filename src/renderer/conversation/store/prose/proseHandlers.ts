/*
 * Puts each chunk of text or thinking into the right block of its turn. A chunk goes on with an
 * open block of its type and scope if there is one; otherwise the repeat guard decides whether it
 * may begin a new block, must wait or is dropped. Held text belongs to the guard until
 * showHeldText asks for it, so this has to be called before other frames are handled and when a
 * turn ends, or the text would be missing or out of order.
 */
import type { ChatTurn, TextBlockRecord } from '../../chatTurn'
import { addBlock, findLastBlock } from '../blocks'
import type { Frame } from '../frame'
import { genBlockId } from '../ids'
import type { RequestOwners } from '../intake/requestOwners'
import { textOf } from '../wire'
import { chunkText } from './chunkText'
import { closeOpenTextInScope, closeOpenThinkingInScope } from './proseBlocks'
import type { ProseBlock, ProseType } from './proseBlocks'
import { createRepeatGuard } from './repeatGuard'

function findOpenBlock(turn: ChatTurn, type: ProseType, frame: Frame): ProseBlock | undefined {
  const isOpen = (block: ProseBlock) =>
    block.isOpen && (block.parentToolUseId ?? null) === frame.scope
  const { messageId } = frame.update
  // Message ids matter for text only; a thought goes on with the last open one in its scope.
  if (type === 'thinking' || !messageId) return findLastBlock(turn, type, isOpen)
  const isSame = (block: TextBlockRecord) => isOpen(block) && block.messageId === messageId
  // A replay tells its messages apart; a live one goes on with whatever is open.
  return (
    findLastBlock(turn, 'text', isSame) ??
    (frame.isHistory ? undefined : findLastBlock(turn, 'text', isOpen))
  )
}

function beginBlock(turn: ChatTurn, type: ProseType, frame: Frame): ProseBlock {
  // Text and thinking take turns within a scope, so both are closed before a new block begins.
  // Blocks of other scopes stay open, which lets a sub-agent write alongside the agent.
  closeOpenTextInScope(turn, frame.scope)
  closeOpenThinkingInScope(turn, frame.scope)
  const createdAt = Date.now()
  const messageId = textOf(frame.update.messageId)
  const common = {
    id: genBlockId(),
    content: '',
    isStreaming: true,
    isOpen: true,
    parentToolUseId: frame.scope,
    ...(frame.requestId && { requestId: frame.requestId }),
    createdAt,
  }
  return addBlock<ProseBlock>(
    turn,
    type === 'text'
      ? { ...common, type, ...(messageId && { messageId }) }
      : { ...common, type, startedAt: createdAt },
  )
}

/** Grows the agent's text and thinking, piece by piece. */
export function createProseHandlers(
  requests: RequestOwners,
  onTextGrown: (turn: ChatTurn, block: TextBlockRecord, piece: string) => void,
) {
  const guard = createRepeatGuard(requests)

  function append(turn: ChatTurn, block: ProseBlock, piece: string): void {
    // A block that was paused but not closed streams again as soon as it grows.
    if (!block.isStreaming) block.isStreaming = true
    block.content += piece
    if (block.type === 'text') onTextGrown(turn, block, piece)
  }

  function grow(turn: ChatTurn, type: ProseType, frame: Frame): void {
    const text = chunkText(frame.update)
    if (!text) return
    const open = findOpenBlock(turn, type, frame)
    // This text skips the guard: only what would begin a new block can be a repetition of a closed
    // one.
    if (open) return append(turn, open, text)
    const shown = guard.admit({ turn, type, frame, text })
    // An empty result means held or dropped, and no empty block is made for it. What comes back
    // may be longer than this chunk, as it includes the pieces held before.
    if (shown) append(turn, beginBlock(turn, type, frame), shown)
  }

  return {
    handleAgentMessageChunk: (turn: ChatTurn, frame: Frame) => grow(turn, 'text', frame),
    handleThoughtChunk: (turn: ChatTurn, frame: Frame) => grow(turn, 'thinking', frame),
    /** Shows text that was held back as a possible repetition, unless the frame goes on with it. */
    showHeldText(next?: Frame): void {
      const held = guard.release(next)
      // The block takes scope and request from the frame that brought the text, not from the one
      // that set it free.
      if (held) append(held.turn, beginBlock(held.turn, held.type, held.frame), held.text)
    },
    forget: guard.forget,
  }
}

export type ProseHandlers = ReturnType<typeof createProseHandlers>
