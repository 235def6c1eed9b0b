/*
 * Decides for each user message that arrives whether it belongs to a turn that is already there,
 * answers a question, or begins a turn. A live message that matches a turn only hands its request
 * to that turn. The checks run from the cheapest to those that need the message read, and a
 * running turn is ended before the next one starts.
 */
import type { ChatTurn } from '../../chatTurn'
import type { Frame } from '../frame'
import type { TurnLifecycle } from '../lifecycle/turnLifecycle'
import type { ConversationState } from '../state'
import { answerWithMessage } from '../questions/askAnswers'
import { readUserMessage } from './readUserMessage'
import type { UserMessage } from './readUserMessage'
import type { ProcessOptions } from '../intake/processNotification'
import type { RequestOwners } from '../intake/requestOwners'
import type { ShownMessages } from '../intake/shownMessages'

/**
 * Canvas context alone does not count, so a message that brings nothing else begins no turn.
 */
const isEmpty = ({ text, images, files, meta }: UserMessage) =>
  !text && !images.length && !files.length && !meta.inspirations?.length && !meta.cardSource

/**
 * An empty text or thinking block is no progress yet; a tool call, a question or a plan is,
 * whatever it holds.
 */
const hasProgress = ({ blocks }: ChatTurn) =>
  blocks.some((block) =>
    block.type === 'text' || block.type === 'thinking'
      ? block.content !== ''
      : ['tool_call', 'ask_user', 'plan'].includes(block.type),
  )

/** Whether the user stopped it before its agent told of it. */
const isStoppedAs = (text: string, turn: ChatTurn) =>
  turn.status === 'cancelled' && turn.userMessage.content === text && !hasProgress(turn)

/** Begins a turn for a message that the agent tells, unless the page shows it already. */
export function createUserMessageIntake(
  { turns, currentTurn }: ConversationState,
  { startTurn, endTurn }: TurnLifecycle,
  shown: ShownMessages,
  requests: RequestOwners,
  restoreImages: (turn: ChatTurn) => void,
) {
  return (frame: Frame, { detectAskUserAnswer }: ProcessOptions): void => {
    const turn = currentTurn.value
    if (!frame.isHistory && shown.isShown(frame)) return
    const { isHistory, requestId } = frame
    // A streaming turn without progress takes the message as its own, and the texts are not
    // compared.
    if (!isHistory && turn?.status === 'streaming' && !hasProgress(turn))
      return requests.claim(requestId, turn)
    const message = readUserMessage(frame)
    // This must come before the turn is ended, since an answer belongs to the turn that asked.
    if (detectAskUserAnswer && turn && answerWithMessage(turn, message.text)) return
    const last = turns.at(-1)
    if (!isHistory && last && isStoppedAs(message.text, last))
      return requests.claim(requestId, last)
    // The running turn ends even if the message then proves empty and starts nothing.
    if (turn) endTurn('end_turn')
    if (isEmpty(message)) return
    const { text, expertName, images, files, meta } = message
    const started = startTurn(text, expertName, images, files, meta)
    requests.claim(requestId, started)
    restoreImages(started)
  }
}
