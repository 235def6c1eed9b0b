/*
 * Ends text and thinking blocks in two degrees. A paused block has stopped streaming but may grow
 * again; a closed one also has isOpen false, so later pieces need a new block. Closing works on a
 * whole turn or on one scope, where null stands for blocks without a parent tool call.
 */
import type { ChatTurn, TextBlockRecord, ThinkingBlockRecord } from '../../chatTurn'
import { blocksOf, findLastBlock } from '../blocks'

export type ProseBlock = TextBlockRecord | ThinkingBlockRecord
export type ProseType = ProseBlock['type']

/** It may still go on. */
function pause(block: ProseBlock): void {
  // A block that is already paused keeps its duration when it is closed later; otherwise the idle
  // time would count as thinking.
  if (!block.isStreaming) return
  block.isStreaming = false
  if (block.type === 'thinking') block.durationMs = Date.now() - block.startedAt
}

function close(block: ProseBlock): void {
  pause(block)
  block.isOpen = false
}

function pauseLast(turn: ChatTurn, type: ProseType): void {
  const block = findLastBlock<ProseType>(turn, type, ({ isStreaming }) => isStreaming)
  if (block) pause(block)
}

/**
 * A block whose isOpen was never set counts as unfinished too, and gets closed.
 */
const isUnfinished = ({ isOpen, isStreaming }: ProseBlock) => isOpen !== false || isStreaming

const closeAll = (turn: ChatTurn, type: ProseType) =>
  blocksOf<ProseType>(turn, type, isUnfinished).forEach(close)

function closeInScope(turn: ChatTurn, type: ProseType, scope: string | null): void {
  const isInScope = (block: ProseBlock) => (block.parentToolUseId ?? null) === scope
  blocksOf<ProseType>(turn, type, (block) => isUnfinished(block) && isInScope(block)).forEach(close)
}

export const finishStreamingText = (turn: ChatTurn) => pauseLast(turn, 'text')
export const finishStreamingThinking = (turn: ChatTurn) => pauseLast(turn, 'thinking')

export const closeOpenText = (turn: ChatTurn) => closeAll(turn, 'text')
export const closeOpenThinking = (turn: ChatTurn) => closeAll(turn, 'thinking')

export const closeOpenTextInScope = (turn: ChatTurn, scope: string | null) =>
  closeInScope(turn, 'text', scope)
export const closeOpenThinkingInScope = (turn: ChatTurn, scope: string | null) =>
  closeInScope(turn, 'thinking', scope)
