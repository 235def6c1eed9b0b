import type { AgentMessage } from '../../../../shared/session'

interface Waiting {
  resolve(result: unknown): void
  reject(error: Error): void
}

/** Answers that the agent owes. Each may come as the reply to its request or over the event stream. */
export function createPendingAnswers(toError: (error: unknown) => Error) {
  const waiting = new Map<string, Waiting>()
  const given = new Set<string>()

  function take(id: string): Waiting | undefined {
    const found = waiting.get(id)
    if (waiting.delete(id)) given.add(id)
    return found
  }

  return {
    expect(id: string): Promise<unknown> {
      const answer = new Promise<unknown>((resolve, reject) => waiting.set(id, { resolve, reject }))
      // It can be refused before anybody waits for it.
      answer.catch(() => {})
      return answer
    },
    /** True for the second copy of an answer. */
    isRepeated: ({ id, method }: AgentMessage) => !method && given.has(String(id)),
    settle({ id, method, error, result }: AgentMessage): void {
      const found = method ? undefined : take(String(id))
      if (error) found?.reject(toError(error))
      else found?.resolve(result)
    },
    reject: (id: string, error: Error) => take(id)?.reject(error),
    rejectAll: (error: Error) => [...waiting.keys()].forEach((id) => take(id)?.reject(error)),
  }
}
