import type { BridgePort } from '../../shared/bridgePort'
import type { HostMessage, PageMessage } from './messages'

/** Random names, so that no page script can guess them. */
export interface PortNames {
  binding: string
  receiver: string
  syncAddress: string
}

/** What the layer's own scripts in the page work with. */
export interface PageLink {
  port: Omit<BridgePort, 'pathForFile'>
  tell(message: PageMessage): void
  /** Local paths, empty for files that have none. */
  pathsOf(files: File[]): Promise<string[]>
}

/**
 * The page's private way to the host; nothing in embedded frames. Runs before the page's own scripts,
 * as text: it may use nothing from outside its body.
 */
export function pagePort(
  { binding, receiver, syncAddress }: PortNames,
  largeTexts: typeof import('./largeTexts').largeTexts,
): PageLink | undefined {
  const page = globalThis as unknown as Record<string, unknown> & Window
  const post = page[binding] as (text: string) => void
  delete page[binding]
  if (window.top !== window || typeof post !== 'function') return undefined

  const { parse, stringify } = JSON
  // Without a prototype, so that a `toJSON` of the page's can't turn it into another message.
  const toText = (message: PageMessage) => stringify({ __proto__: null, ...message })
  const texts = largeTexts(post, (text, isLast) => toText({ kind: 'piece', text, isLast }))
  const tell = (message: PageMessage) => texts.send(toText(message))
  // JSON turns a missing argument into null, which would defeat the handler's default.
  const given = (args: unknown[]) =>
    args.slice(
      0,
      args.reduce<number>((end, arg, i) => (arg === undefined ? end : i + 1), 0),
    )

  const waiting = new Map<number, { resolve(value: any): void; reject(error: Error): void }>()
  const listeners = new Map<string, Set<(...args: any[]) => void>>()
  const files = new Map<number, File[]>()
  // A reply meant for the page before a reload must not match a request of this one.
  let lastId = Date.now() * 1_000

  const request = <T>(id: number, message: PageMessage) =>
    new Promise<T>((resolve, reject) => {
      waiting.set(id, { resolve, reject })
      tell(message)
    })

  const receive = (text: string) => {
    for (const message of parse(text) as HostMessage[])
      if (message.kind === 'reply') {
        const asker = waiting.get(message.id)
        waiting.delete(message.id)
        if (message.error !== undefined) asker?.reject(new Error(message.error))
        else if (message.at === undefined) asker?.resolve(message.value)
        else texts.fetchValue(message.at).then(asker?.resolve, asker?.reject)
      } else
        for (const listener of listeners.get(message.channel) ?? [])
          try {
            listener(...message.args)
          } catch (error) {
            console.error(error)
          }
  }
  // The host takes these two from the listener's record; no page script can list listeners.
  const filesOf = (id: number) => files.get(id) ?? []
  addEventListener(
    receiver,
    Object.assign(() => {}, { receive, filesOf }),
  )

  return {
    tell,
    async pathsOf(list) {
      const id = ++lastId
      files.set(id, list)
      try {
        return await request<string[]>(id, { kind: 'files', id })
      } finally {
        files.delete(id)
      }
    },
    port: {
      invoke(channel, ...args) {
        const id = ++lastId
        return request(id, { kind: 'invoke', id, channel, args: given(args) })
      },
      send: (channel, ...args) => tell({ kind: 'send', channel, args: given(args) }),
      sendSync(channel, ...args) {
        const call = new XMLHttpRequest()
        call.open('POST', syncAddress, false)
        call.send(stringify({ channel, args: given(args) }))
        if (call.status !== 200) throw new Error(call.responseText)
        return call.responseText ? parse(call.responseText) : undefined
      },
      on(channel, listener) {
        const own = (...args: unknown[]) => listener(...args)
        listeners.set(channel, (listeners.get(channel) ?? new Set()).add(own))
        return () => void listeners.get(channel)?.delete(own)
      },
      expose: (name, value) =>
        void Object.defineProperty(window, name, { value, enumerable: true, writable: false }),
    },
  }
}
