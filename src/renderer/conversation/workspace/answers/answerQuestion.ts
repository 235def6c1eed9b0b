import type { QuestionAnswers } from '../../../../shared/session'
import { findWaitingQuestion } from '../../store/questions/waitingQuestions'
import type { AgentSide } from './agentSide'

interface AnswerParts extends AgentSide {
  /** Goes on with the turn by a prompt, for a question that nobody on the host waits for any more. */
  sendText(text: string): Promise<void>
  /** Nobody is behind the turn that asked any more. */
  endUnanswered(): void
}

/** Whether the agent that asked has heard of it; a question from before a restart has nobody waiting. */
const isTaken = (answer: Promise<{ ok: boolean }>): Promise<boolean> =>
  answer.then(
    ({ ok }) => ok,
    (error: unknown) => {
      console.warn('[useChatWorkspace] question not taken:', error)
      return false
    },
  )

export function createAnswers(parts: AnswerParts) {
  const { store, hostKey, report, sendText, endUnanswered } = parts

  async function handleAnswer(
    blockId: string,
    answers: QuestionAnswers,
    displayAnswer = '',
  ): Promise<void> {
    const question = findWaitingQuestion(store.turns)
    if (!question) return
    report?.('chat_askuser_answer', { block_id: blockId })
    const { toolCallId } = question
    const text = displayAnswer || Object.values(answers).join('；')
    store.answerAskUser(blockId, text, toolCallId ? answers : undefined)
    const { answerQuestion } = window.api.sandbox
    if (toolCallId && (await isTaken(answerQuestion(toolCallId, answers, hostKey())))) return
    if (!text.trim()) return endUnanswered()
    console.info('[useChatWorkspace] handleAnswer: answerQuestion failed, falling back to prompt')
    await sendText(text)
  }

  async function handleSkip(blockId: string): Promise<void> {
    const toolCallId = findWaitingQuestion(store.turns)?.toolCallId
    report?.('chat_askuser_skip', { block_id: blockId })
    store.skipAskUser(blockId)
    const { cancelQuestion } = window.api.sandbox
    if (toolCallId && (await isTaken(cancelQuestion(toolCallId, 'skipped', hostKey())))) return
    endUnanswered()
  }

  return { handleAnswer, handleSkip }
}
