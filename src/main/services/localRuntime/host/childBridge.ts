import type { ChildProcess } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { createQueue } from '../../../../shared/createQueue'
import { deferred } from '../deferred'
import type { Deferred } from '../deferred'
import { within } from '../within'

const READY_TIMEOUT_MS = 30_000
const ACK_TIMEOUT_MS = 10_000

interface BridgeOptions {
  /** Type of the message that brings the content; what the plug-in answers has it as its prefix. */
  type: string
  /** Taken anew for each message; nothing is sent when there is none. */
  content(): Promise<object | undefined>
  failures: Record<'exited' | 'notReady' | 'notConnected' | 'refused', string>
  readyTimeoutMs?: number
  ackTimeoutMs?: number
}

interface ChildMessage {
  type?: string
  id?: string
  ok?: boolean
}

/** Brings to a plug-in in the runtime what may stand in no file there. */
export function createChildBridge(child: ChildProcess, options: BridgeOptions) {
  const { type, content, failures } = options
  const { readyTimeoutMs = READY_TIMEOUT_MS, ackTimeoutMs = ACK_TIMEOUT_MS } = options
  const ready = deferred()
  const pending = new Map<string, Deferred<boolean>>()
  const inTurn = createQueue()
  let open = 0

  const failure = (which: keyof typeof failures) => () => new Error(failures[which])

  async function send(): Promise<boolean> {
    await within(ready.promise, readyTimeoutMs, failure('notReady'))
    const fields = await content()
    if (!fields) return false
    if (!child.connected) throw failure('notConnected')()
    const id = randomUUID()
    const answer = deferred<boolean>()
    pending.set(id, answer)
    child.send({ type, id, ...fields }, (error) => error && answer.resolve(false))
    const isTaken = await within(answer.promise, ackTimeoutMs, failure('refused')).finally(() =>
      pending.delete(id),
    )
    if (!isTaken) throw failure('refused')()
    return true
  }

  /** One at a time, in order. Answers whether there was anything to send. */
  function sync(): Promise<boolean> {
    open++
    return inTurn(send).finally(() => open--)
  }

  const syncUnasked = () => void sync().catch(() => {})

  child.on('message', (message: ChildMessage | null) => {
    if (message?.type === `${type}:ready`) {
      ready.resolve()
      if (open === 0) syncUnasked()
    }
    if (message?.type === `${type}:request`) syncUnasked()
    if (message?.type === `${type}:ack`) pending.get(message.id ?? '')?.resolve(message.ok === true)
  })
  child.once('exit', () => {
    ready.reject(failure('exited')())
    for (const answer of pending.values()) answer.resolve(false)
  })
  return { sync }
}

export type ChildBridge = ReturnType<typeof createChildBridge>
