import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'

type Commands = ProtocolMapping.Commands
type Events = ProtocolMapping.Events
type EventName = keyof Events

export interface Session {
  send<M extends keyof Commands>(
    method: M,
    ...params: Commands[M]['paramsType']
  ): Promise<Commands[M]['returnType']>
  on<E extends EventName>(event: E, listener: (params: Events[E][0]) => void): void
  /** The session of a target that this one has attached to. */
  child(sessionId: string): Session
  /** Drops the listeners when the target is gone. */
  forget(): void
}

interface Message {
  id?: number
  method?: string
  params?: unknown
  result?: unknown
  error?: { message: string }
  sessionId?: string
}

interface Pending {
  resolve(result: unknown): void
  reject(error: Error): void
}

/** Speaks the browser's DevTools protocol over its pipe: JSON messages, each ended by a NUL. */
export function createConnection(output: Writable, input: Readable) {
  const pending = new Map<number, Pending>()
  const listeners = new Map<string, Array<(params: never) => void>>()
  const closeListeners: Array<() => void> = []
  let lastId = 0
  let isClosed = false

  function receive(message: Message): void {
    if (message.id !== undefined) {
      const waiting = pending.get(message.id)
      pending.delete(message.id)
      if (message.error) waiting?.reject(new Error(message.error.message))
      else waiting?.resolve(message.result)
      return
    }
    const key = `${message.sessionId ?? ''}:${message.method}`
    for (const listener of listeners.get(key) ?? [])
      try {
        listener(message.params as never)
      } catch (error) {
        // The messages behind it came in the same piece, and would be lost.
        console.error(`${message.method}:`, error)
      }
  }

  let parts: Buffer[] = []
  input.on('data', (chunk: Buffer) => {
    let start = 0
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      parts.push(chunk.subarray(start, end))
      receive(JSON.parse(Buffer.concat(parts).toString('utf8')) as Message)
      parts = []
      start = end + 1
    }
    parts.push(chunk.subarray(start))
  })

  function close(): void {
    if (isClosed) return
    isClosed = true
    for (const { reject } of pending.values()) reject(new Error('The browser has gone'))
    pending.clear()
    for (const listener of closeListeners) listener()
  }
  input.on('close', close)
  input.on('error', close)
  output.on('error', close)

  function session(sessionId?: string): Session {
    return {
      send: (method, ...[params]) =>
        new Promise((resolve, reject) => {
          if (isClosed) return reject(new Error('The browser has gone'))
          const id = ++lastId
          pending.set(id, { resolve: resolve as Pending['resolve'], reject })
          output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
        }),
      on(event, listener) {
        const key = `${sessionId ?? ''}:${event}`
        listeners.set(key, [...(listeners.get(key) ?? []), listener as (params: never) => void])
      },
      child: session,
      forget() {
        const prefix = `${sessionId ?? ''}:`
        for (const key of listeners.keys()) if (key.startsWith(prefix)) listeners.delete(key)
      },
    }
  }

  return {
    browser: session(),
    onClose: (listener: () => void) => void closeListeners.push(listener),
  }
}

export type Connection = ReturnType<typeof createConnection>
