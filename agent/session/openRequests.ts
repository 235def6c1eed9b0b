import { randomUUID } from 'node:crypto'

export interface OpenRequest<Content> {
  id: string
  content: Content
}

/** What agents have asked the user and wait for. */
export function createOpenRequests<Content, Answer>(
  tell: (request: OpenRequest<Content>) => void,
  /** Nobody waits for an answer any more. */
  withdraw: (id: string) => void = () => {},
) {
  const open = new Map<string, { request: OpenRequest<Content>; settle(answer: Answer): void }>()
  return {
    async ask(content: Content, signal: AbortSignal, id: string = randomUUID()): Promise<Answer> {
      signal.throwIfAborted()
      const request = { id, content }
      let giveUp = () => {}
      try {
        return await new Promise((resolve, reject) => {
          giveUp = () => {
            withdraw(id)
            reject(signal.reason)
          }
          signal.addEventListener('abort', giveUp, { once: true })
          open.set(id, { request, settle: resolve })
          tell(request)
        })
      } finally {
        signal.removeEventListener('abort', giveUp)
        open.delete(id)
      }
    },
    /** Whoever takes the place of a lost listener has not heard them. */
    repeat: () => open.forEach(({ request }) => tell(request)),
    /** False when nobody waits for this answer. */
    answer(id: string, answer: Answer): boolean {
      const waiting = open.get(id)
      waiting?.settle(answer)
      return waiting !== undefined
    },
  }
}
