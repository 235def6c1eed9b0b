import type { AskedQuestions, QuestionAnswers } from '../../agent'
import type { Interactions } from '../interactions'

interface GivenAnswer {
  id: string
  selected: string[]
  custom?: string
}

/** Asks the user in the given session; undefined when nothing was answered. */
export const askThroughHost =
  ({ ask }: Interactions, agentId: string) =>
  async (
    { toolCallId, questions }: AskedQuestions,
    signal: AbortSignal,
  ): Promise<QuestionAnswers> => {
    const request = { callId: toolCallId, questions }
    // The page finds the question's tool call by this id.
    const outcome = await ask(
      { event: 'user-questions/request', agentId, request },
      signal,
      toolCallId,
    )
    const { answers = [] } = (outcome.kind === 'result' ? outcome.value : {}) as {
      answers?: GivenAnswer[]
    }
    const given = answers.map(
      ({ id, selected, custom }) =>
        [id, [...selected, custom ?? ''].filter(Boolean).join('\n')] as const,
    )
    return given.some(([, answer]) => answer) ? Object.fromEntries(given) : undefined
  }
