/*
 * Decides whether a user message begins a new turn, and ends the running one before it does. Live
 * messages pass two filters first, for what is shown already and for echoes; replayed ones were
 * checked before they came here.
 */
import type { ChatTurn } from '../../chatTurn'
import type { Frame } from '../frame'
import type { TurnLifecycle } from '../lifecycle/turnLifecycle'
import type { ConversationState } from '../state'
import { readUserMessage } from '../userMessages/readUserMessage'
import type { UserMessage } from '../userMessages/readUserMessage'
import type { ShownMessages } from './shownMessages'

const isEmpty = ({ text, images, files, meta }: UserMessage) =>
  !text && !images.length && !files.length && !meta.inspirations?.length && !meta.cardSource

const hasProgress = ({ blocks }: ChatTurn) =>
  blocks.some((block) =>
    block.type === 'text' || block.type === 'thinking'
      ? block.content !== ''
      : ['tool_call', 'ask_user', 'plan'].includes(block.type),
  )

/** Begins a turn for a message that the agent tells, unless the page shows it already. */
export function createUserMessages(
  { currentTurn }: ConversationState,
  { startTurn, endTurn }: TurnLifecycle,
  shown: ShownMessages,
) {
  return (frame: Frame): void => {
    const turn = currentTurn.value
    if (!frame.isHistory && shown.isShown(frame)) return
    // While the turn has shown no progress, a live message is taken for the prompt that began it,
    // told back by the agent.
    const isEcho = !frame.isHistory && turn?.status === 'streaming' && !hasProgress(turn)
    if (isEcho) return
    const message = readUserMessage(frame)
    // Ended before the check for emptiness: an empty message closes the running turn but begins
    // none.
    if (turn) endTurn('end_turn')
    if (isEmpty(message)) return
    startTurn(message.text, message.expertName, message.images, message.files, message.meta)
  }
}
