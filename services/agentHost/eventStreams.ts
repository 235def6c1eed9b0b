import { randomUUID } from 'node:crypto'
import type { AgentMessage } from '../../src/shared/session'

const ALIVE_EVERY_MS = 15_000

/** The open event streams of one runtime; each connection hears its own sessions. */
export function createEventStreams() {
  const streams = new Map<string, ReadableStreamDefaultController<Uint8Array>>()
  const encoder = new TextEncoder()

  function write(id: string, text: string): void {
    try {
      streams.get(id)?.enqueue(encoder.encode(text))
    } catch {
      streams.delete(id)
    }
  }

  return {
    open(): { id: string; body: ReadableStream<Uint8Array> } {
      const id = randomUUID()
      let timer: NodeJS.Timeout
      const body = new ReadableStream<Uint8Array>({
        start(controller) {
          streams.set(id, controller)
          // The head goes out with the first bytes.
          write(id, ': open\n\n')
          timer = setInterval(() => write(id, ': alive\n\n'), ALIVE_EVERY_MS)
          timer.unref()
        },
        cancel() {
          clearInterval(timer)
          streams.delete(id)
        },
      })
      return { id, body }
    },
    send: (id: string, message: AgentMessage) => write(id, `data: ${JSON.stringify(message)}\n\n`),
    isOpen: (id: string) => streams.has(id),
    cut(id: string): void {
      const stream = streams.get(id)
      streams.delete(id)
      stream?.close()
    },
  }
}

export type EventStreams = ReturnType<typeof createEventStreams>
