/*
 * Turns a tool's questions, an approval and a plan review into requests on the shared
 * interactions, then reduces the outcome to a plain value. The caller waits until ask settles. An
 * outcome that is no result counts as no consent: undefined for questions, false for the other
 * two. The review travels as an ordinary question event with one fixed question.
 */
import type { ApprovalRequest, AskedQuestions, QuestionAnswers, ReviewPlan } from '../../agent'
import type { InteractionOutcome } from '../../src/shared/localRuntime'
import type { Interactions } from './interactions'

interface GivenAnswer {
  id: string
  selected: string[]
  custom?: string
}

/**
 * Another kind of outcome, or a result without answers, gives an empty list, so callers need no
 * check of their own.
 */
const answersIn = (outcome: InteractionOutcome): GivenAnswer[] =>
  outcome.kind === 'result'
    ? ((outcome.value as { answers?: GivenAnswer[] } | undefined)?.answers ?? [])
    : []

/**
 * The label is also the value compared in review, so the option shown and the check must share it.
 */
const APPROVE = '批准'

/** The ways in which an agent asks the user, all in the session that a screen shows. */
export const createUserTalk = ({ ask }: Interactions, agentId: string) => ({
  /** Undefined when nothing was answered. */
  async ask(asked: AskedQuestions, signal: AbortSignal): Promise<QuestionAnswers> {
    const { toolCallId: callId, questions } = asked
    // The page finds the question's tool call by the id of the request.
    const outcome = await ask(
      { event: 'user-questions/request', agentId, request: { callId, questions } },
      signal,
      callId,
    )
    // Selected ['A', 'B'] with custom 'c' becomes three lines, A, B and c; empty parts leave no
    // blank line.
    const given = answersIn(outcome).map(
      ({ id, selected, custom }) => [id, [...selected, custom].filter(Boolean).join('\n')] as const,
    )
    // One non-empty answer is enough to return them all, blank ones included.
    return given.some(([, answer]) => answer) ? Object.fromEntries(given) : undefined
  },

  async approve(request: ApprovalRequest, signal: AbortSignal): Promise<boolean> {
    const { toolCallId: callId, toolName, reason } = request
    const asked = { callId, toolName, reason: reason.en, displayReason: reason }
    const outcome = await ask({ event: 'approval/request', agentId, request: asked }, signal)
    return outcome.kind === 'result' && outcome.value === 'allowed-once'
  },

  review: (async (plan, { id: callId, turn: { signal } }) => {
    const question = {
      id: 'plan',
      question: '按这个计划执行吗？',
      detail: plan,
      options: [{ label: APPROVE, approve: true }, { label: '调整计划' }],
    }
    const outcome = await ask(
      { event: 'user-questions/request', agentId, request: { callId, questions: [question] } },
      signal,
    )
    return answersIn(outcome).some(({ selected }) => selected.includes(APPROVE))
  }) satisfies ReviewPlan,
})

export type UserTalk = ReturnType<typeof createUserTalk>
