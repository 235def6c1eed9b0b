import { reportBusiness } from '../../../reporting/bizTracker'
import type { QuestionAnswers } from '../../../../shared/session'
import type { AgentSession } from '../session/agentSession'
import { outcomeOf } from '../taskOutcome'
import { promptOptions } from '../turns/promptInput'
import type { TurnDriver } from '../turns/turnDriver'
import type { TurnRuns } from '../turns/turnRuns'
import type { WorkspaceContext } from '../types'
import { findWaitingQuestion } from '../../store/questions/waitingQuestions'

const ANSWER_FAILED = '回答提交失败，请稍后重试'

/** Whether the agent that asked has heard of it; a question from before a restart has nobody waiting. */
const isTaken = (answer: Promise<{ ok: boolean }>): Promise<boolean> =>
  answer.then(
    ({ ok }) => ok,
    (error: unknown) => {
      console.warn('[useChatWorkspace] question not taken:', error)
      return false
    },
  )

export function createAnswers(
  workspace: WorkspaceContext,
  { session, runs, drive }: { session: AgentSession; runs: TurnRuns; drive: TurnDriver },
) {
  const { store, taskId, isPrompting, isPromptSent, sendError, onTurnEnd } = workspace

  const report = (name: string, blockId: string) =>
    reportBusiness({ name, session_id: taskId(), block_id: blockId })

  /** The turn that asked has nobody behind it any more. */
  function endUnanswered(): void {
    if (isPrompting.value) return
    store.endTurn('end_turn')
    onTurnEnd(outcomeOf(store.turns.at(-1)))
  }

  async function prompt(text: string): Promise<string | undefined> {
    await session.ensureSession({}, { skipHistoryReplay: true })
    const result = await window.api.sandbox.prompt(text, promptOptions(workspace))
    return result.stopReason
  }

  async function handleAnswer(
    blockId: string,
    answers: QuestionAnswers,
    displayAnswer = '',
  ): Promise<void> {
    const question = findWaitingQuestion(store.turns)
    if (!question) return
    report('chat_askuser_answer', blockId)
    const { toolCallId } = question
    const text = displayAnswer || Object.values(answers).join('；')
    store.answerAskUser(blockId, text, toolCallId ? answers : undefined)
    const { answerQuestion } = window.api.sandbox
    if (toolCallId && (await isTaken(answerQuestion(toolCallId, answers, taskId())))) return
    if (!text.trim()) return endUnanswered()
    console.info('[useChatWorkspace] handleAnswer: answerQuestion failed, falling back to prompt')
    sendError.value = ''
    const run = runs.begin()
    isPromptSent.value = true
    // The turn shows what went wrong.
    await drive(run, () => prompt(text), ANSWER_FAILED).catch(() => {})
  }

  async function handleSkip(blockId: string): Promise<void> {
    const toolCallId = findWaitingQuestion(store.turns)?.toolCallId
    report('chat_askuser_skip', blockId)
    store.skipAskUser(blockId)
    const { cancelQuestion } = window.api.sandbox
    if (toolCallId && (await isTaken(cancelQuestion(toolCallId, 'skipped', taskId())))) return
    endUnanswered()
  }

  return { handleAnswer, handleSkip }
}
