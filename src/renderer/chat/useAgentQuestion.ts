/*
 * Offers the page the question the agent is waiting on, with the two ways to settle it: answering
 * or skipping. Both finish a running replay first, then pass on to the workspace unless the
 * conversation is read-only.
 */
import { computed } from 'vue'
import { askedIn } from '../conversation/store/questions/waitingQuestions'
import type { Conversation } from './useConversation'

/** What the agent wants to know before it goes on. */
export function useAgentQuestion({ workspace, refuseWhenReadOnly }: Conversation) {
  const { waitingAskUserBlock, handleAnswer, handleSkip, finishReplay } = workspace
  return {
    question: computed(() => askedIn(waitingAskUserBlock.value)),
    // The replay is finished even if the answer is then refused.
    answer(...given: Parameters<typeof handleAnswer>): void {
      finishReplay()
      if (!refuseWhenReadOnly()) void handleAnswer(...given)
    },
    skip(blockId: string): void {
      finishReplay()
      if (!refuseWhenReadOnly()) void handleSkip(blockId)
    },
  }
}
