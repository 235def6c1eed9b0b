import { randomUUID } from 'node:crypto'
import type { AgentMessage } from '../../src/shared/session'

const ALIVE_EVERY_MS = 15_000

/** The open event streams of all runtimes; each connection hears its own sessions. */
export function createEventStreams() {
  const streams = new Map<string, ReadableStreamDefaultController<Uint8Array>>()
  const encoder = new TextEncoder()
  const write = (id: string, text: string) => streams.get(id)?.enqueue(encoder.encode(text))

  const alive = setInterval(() => {
    for (const id of streams.keys()) write(id, ': alive\n\n')
  }, ALIVE_EVERY_MS)
  alive.unref()

  return {
    open(): { id: string; body: ReadableStream<Uint8Array> } {
      const id = randomUUID()
      const body = new ReadableStream<Uint8Array>({
        start(controller) {
          streams.set(id, controller)
          // The head goes out with the first bytes.
          write(id, ': open\n\n')
        },
        cancel: () => void streams.delete(id),
      })
      return { id, body }
    },
    send: (id: string, message: AgentMessage) => write(id, `data: ${JSON.stringify(message)}\n\n`),
    isOpen: (id: string) => streams.has(id),
    cut(id: string): void {
      streams.get(id)?.close()
      streams.delete(id)
    },
  }
}

export type EventStreams = ReturnType<typeof createEventStreams>
