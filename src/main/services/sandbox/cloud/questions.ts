import type { AnswerOutcome } from '../../../../shared/hostServices'
import type {
  QuestionAnswers,
  QuestionOutcome,
  QuestionRequest,
  SessionNotification,
} from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import type { ClientCore } from './clientCore'

const SHOWN_LENGTH = 200
const NONE_PENDING = 'no pending question request'

function businessError(text: string): string | undefined {
  try {
    const { error } = (JSON.parse(text) ?? {}) as { error?: unknown }
    return error ? JSON.stringify(error).slice(0, SHOWN_LENGTH) : undefined
  } catch {
    return undefined
  }
}

/** The question that the agent waits with; a later one takes its place. */
export function createQuestions(core: ClientCore) {
  let pending: { id: string | number; toolCallId: string } | undefined
  /** Questions that another one took the place of, or that have their answer. */
  const gone = new Set<string>()

  const refuse = (reason: string): AnswerOutcome => {
    hostLog.warn(`[sessionService] answerQuestion: ${reason}`)
    return { ok: false, reason }
  }

  async function respond(toolCallId: string, outcome: QuestionOutcome): Promise<AnswerOutcome> {
    const { session } = core
    if (!session) return refuse('no session')
    // Its answer must not reach the question that came after it.
    if (!pending || gone.has(toolCallId)) return refuse(NONE_PENDING)
    const { id, toolCallId: asked } = pending
    try {
      const response = await session.answerQuestion(id, outcome)
      const text = await response.text()
      if (!response.ok) return refuse(`HTTP ${response.status}: ${text.slice(0, SHOWN_LENGTH)}`)
      const error = businessError(text)
      if (error) return refuse(`business error: ${error}`)
      if (pending?.id === id) pending = undefined
      gone.add(asked)
      return { ok: true }
    } catch (error) {
      return refuse(`throw: ${(error as Error).message}`)
    }
  }

  return {
    /** Remembers the agent's request, and puts it as the page is told of it. */
    capture(id: string | number, params: QuestionRequest = {}): SessionNotification {
      const toolCallId = params.toolCallId ?? String(id)
      if (pending && pending.toolCallId !== toolCallId) gone.add(pending.toolCallId)
      gone.delete(toolCallId)
      pending = { id, toolCallId }
      return {
        sessionId: params.sessionId ?? core.session?.id ?? core.info?.sessionId,
        update: { sessionUpdate: '_spindrel-ext/question', toolCallId, request: params },
        _meta: { 'spindrel-ext': { mode: 'realtime' } },
      }
    },
    /** The agent asks again over the new connection if it still waits. */
    reset(): void {
      if (pending) gone.add(pending.toolCallId)
      pending = undefined
    },
    hasPendingQuestionRequest: () => pending !== undefined,
    answerQuestion: (toolCallId: string, answers: QuestionAnswers) =>
      respond(toolCallId, { outcome: 'submitted', data: { answers } }),
    cancelQuestion: (toolCallId: string) => respond(toolCallId, { outcome: 'dismissed', data: {} }),
  }
}

export type Questions = ReturnType<typeof createQuestions>
