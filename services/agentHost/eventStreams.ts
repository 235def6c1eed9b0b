import { randomUUID } from 'node:crypto'
import type { AgentMessage } from '../../src/shared/session'
import type { FaultSwitches } from '../faults'

const ALIVE_EVERY_MS = 15_000

interface EventStream {
  controller: ReadableStreamDefaultController<Uint8Array>
  signs: NodeJS.Timeout
  /** Stays open and says nothing more, as after a change of network. */
  isStalled?: boolean
}

/** The open event streams of all runtimes; each connection hears its own sessions. */
export function createEventStreams({ current: faults }: FaultSwitches) {
  const streams = new Map<string, EventStream>()
  const encoder = new TextEncoder()

  function write(id: string, text: string): void {
    const stream = streams.get(id)
    if (stream && !stream.isStalled) stream.controller.enqueue(encoder.encode(text))
  }

  function forget(id: string): void {
    clearInterval(streams.get(id)?.signs)
    streams.delete(id)
  }

  return {
    open(): { id: string; body: ReadableStream<Uint8Array> } {
      const id = randomUUID()
      const everyMs = faults.aliveEveryMs ?? ALIVE_EVERY_MS
      // Says that the connection lives, and when it will say so again.
      const sayAlive = () => write(id, `: alive ${everyMs}\n\n`)
      const body = new ReadableStream<Uint8Array>({
        start(controller) {
          streams.set(id, { controller, signs: setInterval(sayAlive, everyMs).unref() })
          // The head goes out with the first bytes.
          sayAlive()
        },
        cancel: () => forget(id),
      })
      return { id, body }
    },
    send: (id: string, message: AgentMessage) => write(id, `data: ${JSON.stringify(message)}\n\n`),
    isOpen: (id: string) => streams.has(id),
    cut(id: string): void {
      streams.get(id)?.controller.close()
      forget(id)
    },
    stall(id: string): void {
      const stream = streams.get(id)
      if (stream) stream.isStalled = true
    },
  }
}

export type EventStreams = ReturnType<typeof createEventStreams>
