import { computed } from 'vue'
import type { ChatTurn, ToolCallBlockRecord } from '../../conversation/chatTurn'
import { keepSameItems, toRenderItems } from './renderItems'
import type { TurnRenderItem } from './renderItems'
import { turnStates } from './turnStates'
import { isContextLengthText } from './visibleBlocks'

/** What the agent's side of a turn shows. */
export function useTurnItems(turn: () => ChatTurn) {
  const items = computed<TurnRenderItem[]>((earlier) =>
    keepSameItems(toRenderItems(turn().blocks), earlier),
  )
  /** By the call that they ran under. */
  const childToolCalls = computed(() => {
    const children = new Map<string, ToolCallBlockRecord[]>()
    for (const block of turn().blocks) {
      if (block.type !== 'tool_call' || !block.parentToolUseId) continue
      const siblings = children.get(block.parentToolUseId)
      if (siblings) siblings.push(block)
      else children.set(block.parentToolUseId, [block])
    }
    return children
  })
  const states = computed(() => turnStates(turn(), items.value))
  return {
    items,
    // One by one, since a growing text has them judged again and again.
    isLoading: computed(() => states.value.isLoading),
    isCancelled: computed(() => states.value.isCancelled),
    isTruncated: computed(() => states.value.isTruncated),
    isOutOfCalls: computed(() => states.value.isOutOfCalls),
    isFinished: computed(() => states.value.isFinished),
    childrenOf: (block: { toolCallId?: string }) =>
      childToolCalls.value.get(block.toolCallId ?? ''),
    /** Nothing but the raw text of an error that a newer turn has got over. */
    isOnlyContextLengthText: computed(
      () => turn().blocks.length > 0 && turn().blocks.every(isContextLengthText),
    ),
  }
}
