import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { WebSocket } from 'ws'
import type {
  ClientFrame,
  FollowItem,
  InteractionItem,
  RpcAnswer,
  ServerFrame,
  SessionEvent,
  SessionEventType,
  ZuvCalls,
  ZuvContentBlock,
} from '../../src/shared/localRuntime'

/** Speaks to a runtime as the program does, and remembers all that it hears. */
export async function connectRuntime({ origin, searchParams }: URL) {
  const door = await fetch(`${origin}/connect?token=${searchParams.get('token')}`, {
    redirect: 'manual',
  })
  const headers = { cookie: door.headers.get('set-cookie')!.split(';')[0]!, origin }
  const socket = new WebSocket(`${origin.replace('http', 'ws')}/api/remote.mux`, { headers })
  await once(socket, 'open')

  const heard = new Map<string, unknown[]>()
  const waiting = new Set<() => void>()
  let timer: NodeJS.Timeout | undefined
  socket.on('message', (data) => {
    const frame = JSON.parse(String(data)) as ServerFrame
    heard.get(frame.streamId)?.push(frame.type === 'item' ? frame.value : frame)
    // A look goes through all that was heard: one for each batch is enough.
    timer ??= setTimeout(() => {
      timer = undefined
      for (const look of waiting) look()
    }, 5)
  })

  /** The first that `find` answers, now or later. */
  const until = <T>(find: () => T | undefined) =>
    new Promise<T>((resolve) => {
      const look = () => {
        const found = find()
        if (found === undefined) return
        waiting.delete(look)
        resolve(found)
      }
      waiting.add(look)
      look()
    })

  function listen<Item>(streamId: string, endpoint: string, args: object): Item[] {
    const items: Item[] = []
    heard.set(streamId, items)
    const frame: ClientFrame = { type: 'open', streamId, endpoint, payload: { args } }
    socket.send(JSON.stringify(frame))
    return items
  }

  async function call<Name extends keyof ZuvCalls>(
    method: Name,
    args: ZuvCalls[Name]['args'],
  ): Promise<ZuvCalls[Name]['value']> {
    const body = JSON.stringify({
      type: 'client-request',
      rpcId: randomUUID(),
      method,
      payload: { args },
    })
    const response = await fetch(`${origin}/api/${method}`, { method: 'POST', headers, body })
    const { result } = (await response.json()) as RpcAnswer
    if (!result.ok) throw Object.assign(new Error(result.error.message), result.error)
    return result.value as ZuvCalls[Name]['value']
  }

  const answered = new Set<InteractionItem>()
  const interactions = listen<InteractionItem>('events', '$events', {})

  function follow(sessionId: string) {
    const request = { address: { kind: 'session', sessionId }, assistantStream: true }
    const items = listen<FollowItem>(`follow:${sessionId}`, 'session/follow', { request })
    const eventOf = (item: FollowItem) =>
      item.type === 'snapshot'
        ? item.records.map(({ event }) => event)
        : item.type === 'event'
          ? [item.event]
          : []
    const events = <Type extends SessionEventType>(type: Type) =>
      items.flatMap(eventOf).filter((event) => event.type === type) as SessionEvent<Type>[]
    return {
      items,
      events,
      /** What was streamed since the snapshot. */
      streamed: () =>
        items
          .flatMap((item) => (item.type === 'assistant-stream' ? (item.frame.chunk ?? []) : []))
          .map(({ text }) => text)
          .join(''),
      /** Answers how the turn ended. */
      async say(text: string, ...attached: ZuvContentBlock[]) {
        await until(() => items[0])
        const ended = events('turn/end').length
        const content: ZuvContentBlock[] = [...attached, { type: 'text', text }]
        const requestId = randomUUID()
        const request = { requestId, sessionId, mode: 'queue', content } as const
        await call('session/prompt', { request })
        return (await until(() => events('turn/end')[ended])).data.reason
      },
    }
  }

  return {
    headers,
    call,
    until,
    listen,
    follow,
    interactions,
    async create(cwd: string) {
      const created = await call('session/create', { request: { cwd } })
      const { sessionId } = created as { sessionId: string }
      return { sessionId, ...follow(sessionId) }
    },
    /** Waits for the next thing that the user is asked, and answers it. */
    async answer(value: unknown) {
      const isNew = (item: InteractionItem) => item.type === 'waterfall' && !answered.has(item)
      const asked = await until(() => interactions.find(isNew))
      const ready = interactions.findLast((item) => item.type === 'ready')
      if (asked.type !== 'waterfall' || ready?.type !== 'ready') throw new Error('Not connected')
      answered.add(asked)
      const outcome = { kind: 'result', value } as const
      await call('$events/result', { clientId: ready.clientId, eventId: asked.eventId, outcome })
      return asked
    },
    close: () => socket.terminate(),
  }
}
