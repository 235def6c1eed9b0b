import { randomUUID } from 'node:crypto'
import { AGENT_METHODS } from '../../src/shared/session'
import type { AgentMessage, QuestionOutcome, QuestionRequest } from '../../src/shared/session'

type Answers = Record<string, string> | undefined

/** What a session's agent has asked the user and waits for. */
export function createOpenQuestions(send: (message: AgentMessage) => void) {
  const open = new Map<string, { message: AgentMessage; settle(answers: Answers): void }>()
  return {
    async ask(params: QuestionRequest, signal: AbortSignal): Promise<Answers> {
      signal.throwIfAborted()
      const id = randomUUID()
      const message: AgentMessage = { jsonrpc: '2.0', id, method: AGENT_METHODS.question, params }
      try {
        return await new Promise((resolve, reject) => {
          open.set(id, { message, settle: resolve })
          signal.addEventListener('abort', () => reject(signal.reason), { once: true })
          send(message)
        })
      } finally {
        open.delete(id)
      }
    },
    /** A connection that takes the place of a lost one has not heard them. */
    repeat: () => open.forEach(({ message }) => send(message)),
    /** False when nobody waits for this answer. */
    answer(id: string, outcome: QuestionOutcome): boolean {
      const question = open.get(id)
      question?.settle(outcome.outcome === 'submitted' ? outcome.data.answers : undefined)
      return question !== undefined
    },
  }
}
