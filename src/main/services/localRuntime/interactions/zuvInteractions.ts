/*
 * Keeps the requests that agents wait on, and sends each answer back under the client id of the
 * current connection. Stream items enter through `handleItem`: a ready item sets the client id, a
 * waterfall item becomes an approval, a plan review or a question, and a cancel item withdraws
 * one. The answer methods look the request up in `pending`, shape an outcome for its kind and pass
 * it to `answer`, which removes the request only once `send` has succeeded. A ready item must have
 * come before an answer can be sent.
 */
import type {
  ApprovalAsked,
  AskedQuestion,
  InteractionItem,
  InteractionOutcome,
  QuestionsAsked,
} from '../../../../shared/localRuntime'
import { getMainLocale } from '../../config/hostLocale'
import { alignQuestionAnswers } from './alignAnswers'
import { readPlanReview } from './planReview'

/**
 * `requestId` is the id of the event that asked and the key under which the request is pending.
 * `callId` and `toolUseId` carry the same value.
 */
export interface ApprovalRequest {
  requestId: string
  callId: string
  /** The page finds the tool's card by it. */
  toolUseId: string
  toolName: string
  reason: string
}

export interface UserQuestionRequest {
  requestId: string
  questions: AskedQuestion[]
}

/** Something that an agent waits for, and the session in which the user sees it. */
export type Interaction = { sessionId: string } & (
  | { kind: 'approval'; request: ApprovalRequest }
  | { kind: 'planReview'; request: ApprovalRequest; questions: AskedQuestion[]; approval: string }
  | { kind: 'userQuestion'; request: UserQuestionRequest }
)

interface InteractionHooks {
  send(clientId: string, eventId: string, outcome: InteractionOutcome): Promise<unknown>
  onAsked(interaction: Interaction): void
  onWithdrawn(interaction: Interaction): void
}

const ALLOWED: InteractionOutcome = { kind: 'result', value: 'allowed-once' }
const REJECTED: InteractionOutcome = { kind: 'result', value: 'rejected' }
const SENT_BACK: InteractionOutcome = {
  kind: 'rejected',
  error: { code: 'ASK_CANCELLED', message: '用户选择调整计划' },
}

type Waterfall = Extract<InteractionItem, { type: 'waterfall' }>

/**
 * A null `displayReason` also has the type `object`, hence the fallback to an empty object. The
 * host's language is tried first, then the other one, then `reason`: with `{ en: 'run' }` and a
 * Chinese host, `zh` is missing and `run` is used.
 */
function reasonOf({ displayReason, reason = '' }: ApprovalAsked): string {
  if (typeof displayReason !== 'object') return displayReason || reason
  const { zh, en } = displayReason ?? {}
  return (getMainLocale() === 'en-US' ? en || zh : zh || en) || reason
}

function toApproval({ eventId, agentId, request }: Waterfall): Interaction {
  const asked = request as ApprovalAsked
  const { callId, toolName } = asked
  const reason = reasonOf(asked)
  const approval = { requestId: eventId, callId, toolUseId: callId, toolName, reason }
  return { kind: 'approval', sessionId: agentId, request: approval }
}

/**
 * A plan review takes the shape of an approval with the plan's text as its reason. It keeps the
 * questions too, because the agent asked a question and expects answers to it, not a verdict.
 */
function toQuestion({ eventId: requestId, agentId: sessionId, request }: Waterfall): Interaction {
  const { callId, questions } = request as QuestionsAsked
  const review = readPlanReview(questions)
  if (!review) return { kind: 'userQuestion', sessionId, request: { requestId, questions } }
  const { plan: reason, approval } = review
  const toolName = 'exit_plan_mode'
  const plan = { requestId, callId, toolUseId: callId, toolName, reason }
  return { kind: 'planReview', sessionId, request: plan, questions, approval }
}

/** What the agents wait for, until it is answered or no longer wanted. */
export function createZuvInteractions({ send, onAsked, onWithdrawn }: InteractionHooks) {
  // Keyed by event id. A map keeps the order of insertion, so `openIn` lists requests in the order
  // in which they were asked.
  const pending = new Map<string, Interaction>()
  // Ids whose answer is being sent. A second answer to one of them is dropped, so a double click
  // sends once.
  const answering = new Set<string>()
  /** The page learns of a question from its tool call, which may come before the request. */
  const early = new Map<string, Record<string, string[]>>()
  // Empty until a ready item comes and again after `reset`; `answer` throws while it is empty.
  let clientId = ''

  function withdraw(eventId: string): void {
    const interaction = pending.get(eventId)
    // `delete` is true only when the entry existed, so an unknown or already answered id calls no
    // hook, and the interaction read before it is defined.
    if (pending.delete(eventId)) onWithdrawn(interaction!)
  }

  /** Stays open when the answer doesn't arrive, unless it was withdrawn meanwhile. */
  async function answer(requestId: string, outcome: InteractionOutcome): Promise<void> {
    if (answering.has(requestId)) return
    if (!clientId) throw new Error('$events 尚未就绪（缺少 clientId），无法回灌')
    answering.add(requestId)
    try {
      await send(clientId, requestId, outcome)
      // Reached only when `send` succeeded. A failure skips it, and the `finally` below frees the
      // id so that the user can try again.
      pending.delete(requestId)
    } finally {
      answering.delete(requestId)
    }
  }

  const result = (questions: AskedQuestion[], answers: Record<string, string[]>) => ({
    kind: 'result' as const,
    value: { answers: alignQuestionAnswers(questions, answers) },
  })

  async function answerUserQuestion(
    requestId: string,
    answers: Record<string, string[]>,
  ): Promise<void> {
    const interaction = pending.get(requestId)
    // Kept until a request with this id arrives. A later answer for the same id replaces the
    // earlier one.
    if (!interaction) early.set(requestId, answers)
    if (interaction?.kind !== 'userQuestion') return
    await answer(requestId, result(interaction.request.questions, answers))
  }

  function ask(interaction: Interaction): void {
    const { requestId } = interaction.request
    // Must come before the kept answer is given, since `answerUserQuestion` finds the request
    // through this map.
    pending.set(requestId, interaction)
    const answers = early.get(requestId)
    // Removing the kept answer here makes it count once; if sending it fails, the next answer has
    // to come from the user.
    if (!answers || !early.delete(requestId)) return onAsked(interaction)
    // The user is asked again only if the answer doesn't arrive.
    answerUserQuestion(requestId, answers).catch(() => onAsked(interaction))
  }

  return {
    handleItem(item: InteractionItem): void {
      if (item.type === 'ready') clientId = item.clientId
      else if (item.type === 'cancel') withdraw(item.eventId)
      // All that is open is told again on each new connection.
      else if (item.type === 'waterfall' && !pending.has(item.eventId))
        ask(item.event === 'approval/request' ? toApproval(item) : toQuestion(item))
    },

    /** Does nothing for a request that is no longer open. */
    async answerApproval(requestId: string, isAllowed: boolean): Promise<void> {
      const interaction = pending.get(requestId)
      if (interaction?.kind === 'approval') await answer(requestId, isAllowed ? ALLOWED : REJECTED)
      if (interaction?.kind !== 'planReview') return
      const { questions, approval } = interaction
      // The key follows the rule by which `alignQuestionAnswers` finds an answer. A plan with the
      // id `p` and the approving option `Yes` gives `{ p: ['Yes'] }`, and one without an id is
      // keyed `0`, its place. A plan review has exactly one question, so the first always exists.
      const approved = result(questions, { [questions[0]!.id || '0']: [approval] })
      await answer(requestId, isAllowed ? approved : SENT_BACK)
    },

    answerUserQuestion,

    // Looks at all sessions, whereas `openIn` looks at one.
    isUserAwaited: () => pending.size > 0,
    openIn: (sessionId: string) =>
      [...pending.values()].filter((interaction) => interaction.sessionId === sessionId),

    /** The agents that asked are gone. */
    reset(): void {
      clientId = ''
      // A map may lose the current key while its keys are being walked, so every request is still
      // reached and its withdrawal reported.
      for (const eventId of pending.keys()) withdraw(eventId)
    },
  }
}

export type ZuvInteractions = ReturnType<typeof createZuvInteractions>
