/*
 * Runs inside a page and stands between it and the host. Bridge calls leave as JSON text through
 * one binding function, and the host's answers come in batches to `receive`, which it reaches
 * through a listener. Requests and held file events draw ids from one counter and wait in maps
 * until an answer names the same id. The code also takes over fetch, frame addresses, new windows,
 * link clicks and some keys, so that these follow the host's rules. The `ready` message goes out
 * after all page listeners are in place.
 */
import type { BridgePort } from '../../shared/bridgePort'
import type { KeyRule } from '../types'

/**
 * Becomes part of the page's script through `JSON.stringify`, so its values must survive JSON:
 * text, lists and plain rules, no functions.
 */
export interface PagePortConfig {
  /** Random names, so that no page script can guess them. */
  binding: string
  receiver: string
  syncAddress: string
  schemes: string[]
  blockedKeys: KeyRule[]
}

/**
 * Only `invoke` and `files` carry an id, because only they wait for an answer through `receive`.
 */
export type PageMessage =
  | { kind: 'ready' }
  | { kind: 'invoke'; id: number; channel: string; args: unknown[] }
  | { kind: 'send'; channel: string; args: unknown[] }
  | { kind: 'files'; id: number }
  | { kind: 'open'; url: string }
  | { kind: 'resized' }

export type HostMessage =
  | { kind: 'reply'; id: number; value?: unknown; error?: string }
  | { kind: 'message'; channel: string; args: unknown[] }
  | { kind: 'files'; id: number; paths: string[] }

/**
 * Runs in the page before its own scripts, as text: it may use nothing from outside its body.
 * Answers the port of the bridge, or nothing in embedded frames.
 */
export function pagePort(config: PagePortConfig): BridgePort | undefined {
  const page = globalThis as unknown as Record<string, unknown> & Window
  const post = page[config.binding] as (text: string) => void
  // Taken once and then removed, before the check for frames, so later scripts find nothing under
  // this name.
  delete page[config.binding]
  if (window.top !== window || typeof post !== 'function') return undefined

  const send = (message: PageMessage) => post(JSON.stringify(message))
  // JSON turns a missing argument into null, which would defeat the handler's default.
  const given = (args: unknown[]) =>
    args.slice(
      0,
      args.reduce<number>((end, arg, i) => (arg === undefined ? end : i + 1), 0),
    )
  // An entry leaves the map when its reply arrives, so a second reply with the same id has no
  // effect.
  const replies = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  const listeners = new Map<string, Set<(...args: any[]) => void>>()
  const paths = new WeakMap<File, string>()
  const heldEvents = new Map<number, { files: File[]; release(): void }>()
  let lastId = 0

  const receive = (messages: HostMessage[]) => {
    for (const message of messages)
      if (message.kind === 'reply') {
        const waiting = replies.get(message.id)
        replies.delete(message.id)
        if (message.error === undefined) waiting?.resolve(message.value)
        else waiting?.reject(new Error(message.error))
      } else if (message.kind === 'message')
        for (const listener of listeners.get(message.channel) ?? [])
          try {
            // Caught for each listener, so that one that throws stops neither the others nor the
            // rest of the batch.
            listener(...message.args)
          } catch (error) {
            console.error(error)
          }
      else {
        const held = heldEvents.get(message.id)
        heldEvents.delete(message.id)
        // Paths match files by position, and a missing one becomes ''. They must be stored before
        // the release, since the page asks for them while it handles the copy.
        held?.files.forEach((file, index) => paths.set(file, message.paths[index] ?? ''))
        held?.release()
      }
  }
  const filesOf = (id: number) => heldEvents.get(id)?.files ?? []
  // The host takes these two from the listener's record; no page script can list listeners.
  addEventListener(
    config.receiver,
    Object.assign(() => {}, { receive, filesOf }),
  )

  // The path of a file is known only after a question to the host, and the page asks for it while
  // it handles the event: so the event waits until the answer is there.
  const released = new WeakSet<Event>()
  const holdForPaths = (event: Event, files: FileList | null | undefined, again: () => Event) => {
    // The copy passes through this same listener when it is dispatched. Without this mark it would
    // be held again, without end.
    if (released.has(event) || !files?.length) return
    event.stopImmediatePropagation()
    // Otherwise the browser would open the dropped file itself while the answer is on its way.
    if (event.type === 'drop') event.preventDefault()
    const target = event.target as EventTarget
    // Made now, not on release: the files of a drop can be read only while its event is being
    // handled.
    const copy = again()
    released.add(copy)
    const id = ++lastId
    heldEvents.set(id, { files: [...files], release: () => target.dispatchEvent(copy) })
    send({ kind: 'files', id })
  }
  // Listens in the capture phase at the window, so it comes before handlers on the elements.
  // Inputs without files pass through untouched.
  addEventListener(
    'change',
    (event) => {
      const { files } = event.target as HTMLInputElement
      holdForPaths(event, files, () => new Event('change', { bubbles: true }))
    },
    true,
  )
  addEventListener(
    'drop',
    (event) => {
      const given = event.dataTransfer
      holdForPaths(event, given?.files, () => {
        const dataTransfer = new DataTransfer()
        for (const file of given!.files) dataTransfer.items.add(file)
        const { clientX, clientY, screenX, screenY } = event
        const init = { bubbles: true, cancelable: true, clientX, clientY, screenX, screenY }
        return new DragEvent('drop', { ...init, dataTransfer })
      })
    },
    true,
  )

  // Addresses of our schemes reach the network only in their carried form.
  const carry = (url: string) => {
    const scheme = /^([a-z][a-z0-9-]*):\/\//.exec(url)?.[1]
    return scheme && config.schemes.includes(scheme)
      ? `http://${scheme}.localhost/${url.slice(scheme.length + 3)}`
      : url
  }
  const plainFetch = window.fetch.bind(window)
  window.fetch = (input, init) =>
    plainFetch(input instanceof Request ? input : carry(String(input)), init)
  const frameSource = Object.getOwnPropertyDescriptor(HTMLIFrameElement.prototype, 'src')!
  Object.defineProperty(HTMLIFrameElement.prototype, 'src', {
    ...frameSource,
    set(this: HTMLIFrameElement, url: string) {
      frameSource.set!.call(this, carry(String(url)))
    },
  })
  const plainSetAttribute = Element.prototype.setAttribute
  // Defined on frames only, where it hides the method of `Element`. The name is compared in lower
  // case because HTML attributes ignore case.
  HTMLIFrameElement.prototype.setAttribute = function (name: string, value: string) {
    plainSetAttribute.call(this, name, name.toLowerCase() === 'src' ? carry(String(value)) : value)
  }

  // The host decides about every new window, so none opens by itself.
  const open = (url: string) => send({ kind: 'open', url: new URL(url, document.baseURI).href })
  window.open = (url) => {
    if (url) open(String(url))
    return null
  }
  const openLink = (event: MouseEvent) => {
    // At the document, a click inside a shadow root seems to come from its host element; the first
    // entry of the path is the element really clicked, if the root is open.
    const link = (event.composedPath()[0] as Element | undefined)?.closest?.('a[href]')
    if (!(link instanceof HTMLAnchorElement) || event.defaultPrevented || link.download) return
    const elsewhere = link.target && !['_self', '_top', '_parent'].includes(link.target)
    if (!elsewhere && event.button !== 1 && !event.ctrlKey && !event.metaKey && !event.shiftKey)
      return
    event.preventDefault()
    open(link.href)
  }
  document.addEventListener('click', openLink)
  document.addEventListener('auxclick', openLink)

  addEventListener(
    'keydown',
    (event) => {
      // A modifier that the rule leaves out matches either state: `{ key: 'r', control: true }`
      // blocks Ctrl+R and also Ctrl+Shift+R. `key` has to be in lower case.
      const isBlocked = config.blockedKeys.some(
        (rule) =>
          rule.key === event.key.toLowerCase() &&
          (rule.control ?? event.ctrlKey) === event.ctrlKey &&
          (rule.meta ?? event.metaKey) === event.metaKey &&
          (rule.shift ?? event.shiftKey) === event.shiftKey &&
          (rule.alt ?? event.altKey) === event.altKey,
      )
      if (!isBlocked) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  // The browser's own menu is of use only where there is text to copy or to paste.
  addEventListener('contextmenu', (event) => {
    const target = event.target as HTMLElement
    const isEditable = target.isContentEditable || /^(input|textarea)$/i.test(target.tagName)
    if (!isEditable && !String(getSelection())) event.preventDefault()
  })
  addEventListener('resize', () => send({ kind: 'resized' }))
  send({ kind: 'ready' })

  return {
    invoke: (channel, ...args) =>
      new Promise((resolve, reject) => {
        const id = ++lastId
        replies.set(id, { resolve, reject })
        send({ kind: 'invoke', id, channel, args: given(args) })
      }),
    send: (channel, ...args) => send({ kind: 'send', channel, args: given(args) }),
    sendSync(channel, ...args) {
      const request = new XMLHttpRequest()
      request.open('POST', config.syncAddress, false)
      request.send(JSON.stringify({ channel, args }))
      if (request.status !== 200) throw new Error(request.responseText)
      // An empty body is how the hub's `answerSync` writes undefined, which JSON has no text for.
      return request.responseText ? JSON.parse(request.responseText) : undefined
    },
    on(channel, listener) {
      // A wrapper for each registration: a listener added twice is called twice, and each returned
      // function removes just its own.
      const own = (...args: unknown[]) => listener(...args)
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(own))
      return () => void listeners.get(channel)?.delete(own)
    },
    pathForFile: (file) => paths.get(file) ?? '',
    expose: (name, value) =>
      void Object.defineProperty(window, name, { value, enumerable: true, writable: false }),
  }
}
