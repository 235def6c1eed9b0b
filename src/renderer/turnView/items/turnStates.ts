import type { ChatTurn } from '../../conversation/chatTurn'
import type { TurnRenderItem } from './renderItems'

const isContent = (item: TurnRenderItem) =>
  item.kind === 'meta-fold' ||
  (item.block.type === 'text' ? item.block.content !== '' : item.block.type !== 'notice')

const isThinking = (item: TurnRenderItem) => item.kind === 'block' && item.block.type === 'thinking'

const isAnswer = (item: TurnRenderItem) =>
  item.kind === 'block' && ['text', 'tool_call', 'plan'].includes(item.block.type)

/** What stands below a turn's items. */
export function turnStates(turn: Pick<ChatTurn, 'status' | 'stopReason'>, items: TurnRenderItem[]) {
  const contents = items.filter(isContent)
  const isStreaming = turn.status === 'streaming'
  const isCutOff = !isStreaming && turn.stopReason === 'max_tokens'
  return {
    isLoading: isStreaming && contents.length === 0,
    isCancelled: !isStreaming && !isCutOff && contents.length === 0,
    isTruncated: isCutOff && contents.some(isAnswer),
    /** Its agent was stopped at work, which is no failure of its own. */
    isOutOfCalls: turn.status === 'completed' && turn.stopReason === 'max_turn_requests',
    /** There is something to copy or to ask for again. */
    isFinished: !isStreaming && contents.some((item) => !isThinking(item)),
  }
}
