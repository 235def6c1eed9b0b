import type { ChatTurn, TextBlockRecord, ThinkingBlockRecord } from '../../chatTurn'
import { blocksOf, findLastBlock } from '../blocks'

export type ProseBlock = TextBlockRecord | ThinkingBlockRecord
export type ProseType = ProseBlock['type']

/** It may still go on. */
function pause(block: ProseBlock): void {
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

const closeInScope = (turn: ChatTurn, type: ProseType, scope: string | null) =>
  blocksOf<ProseType>(turn, type)
    .filter(({ parentToolUseId }) => (parentToolUseId ?? null) === scope)
    .forEach(close)

export const finishStreamingText = (turn: ChatTurn) => pauseLast(turn, 'text')
export const finishStreamingThinking = (turn: ChatTurn) => pauseLast(turn, 'thinking')

export const closeOpenText = (turn: ChatTurn) => blocksOf(turn, 'text').forEach(close)
export const closeOpenThinking = (turn: ChatTurn) => blocksOf(turn, 'thinking').forEach(close)

export const closeOpenTextInScope = (turn: ChatTurn, scope: string | null) =>
  closeInScope(turn, 'text', scope)
export const closeOpenThinkingInScope = (turn: ChatTurn, scope: string | null) =>
  closeInScope(turn, 'thinking', scope)
