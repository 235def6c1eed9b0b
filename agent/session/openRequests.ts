import { randomUUID } from 'node:crypto'

export interface OpenRequest<Content> {
  id: string
  content: Content
}

/** What an agent has asked the user and waits for. */
export function createOpenRequests<Content, Answer>(tell: (request: OpenRequest<Content>) => void) {
  const open = new Map<string, { request: OpenRequest<Content>; settle(answer: Answer): void }>()
  return {
    async ask(content: Content, signal: AbortSignal): Promise<Answer> {
      signal.throwIfAborted()
      const id = randomUUID()
      const request = { id, content }
      try {
        return await new Promise((resolve, reject) => {
          open.set(id, { request, settle: resolve })
          signal.addEventListener('abort', () => reject(signal.reason), { once: true })
          tell(request)
        })
      } finally {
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
