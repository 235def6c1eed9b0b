/*
 * Connects a page in the browser with the host: messages from the page's script go to the hub, and
 * replies return through the messenger. The page object exists before any browser target does, so
 * the host can set its rules early; `live` is filled by `attach`. `navigate` reads `live`
 * unchecked and therefore needs `attach` to have begun, though not to have finished, as the main
 * document is held until the preparation settles.
 */
import { randomBytes } from 'node:crypto'
import type { Session } from '../browser/connection'
import { lightened } from '../channels/largeReply'
import { createEmitter } from '../emitter'
import type { PageMessage } from '../inPage/messages'
import { frameScript, pageScript } from '../inPage/pageScript'
import { isBlankPage } from '../launch/browserProcess'
import { PAGE_ORIGIN } from '../schemes/addresses'
import type {
  EmbeddedViewRequest,
  KeyRule,
  PageEvents,
  Rectangle,
  ShellFrame,
  ShellPage,
  ShellWindow,
} from '../types'
import { judgeCertificates } from './certificateErrors'
import { watchConsole } from './consoleLines'
import type { PageContext } from './context'
import type { DevTools } from './devTools'
import { watchEmbeddedTargets } from './embeddedTargets'
import { createFrameTracker } from './frameTracker'
import type { FrameTracker } from './frameTracker'
import { watchHangs } from './hangWatch'
import { createHostMessenger } from './hostMessenger'
import type { HostMessenger } from './hostMessenger'
import { openFromPage } from './openFromPage'
import { interceptRequests } from './requestInterceptor'
import type { Paused } from './requestInterceptor'
import { returnToOwnPage } from './returnToOwnPage'

interface PageOptions {
  bridge?: string
  icon?: string
  embeddedViews?: boolean
  /**
   * Its presence alone tells the page script that pictures are painted for it, and gives the
   * request handling a painter.
   */
  drawingRefusal?: () => string
  /**
   * A function, because the window object is built after its page; it is asked anew for each
   * event.
   */
  owner(): ShellWindow | undefined
  devTools: DevTools
  /** The page wants this address in a new window, and was allowed to. */
  openWindow(url: string): void
  onResized(): void
  /** The page itself has begun, no longer the blank one before it. */
  onBegun(): void
  onPainted(): void
}

const randomName = () => `_${randomBytes(16).toString('hex')}`

/** One page of the program, before and after the browser shows it. */
export function createShellPage(context: PageContext, options: PageOptions) {
  const { hub, schemes, addresses } = context
  const events = createEmitter<PageEvents>()
  // The binding's name picks out this page's calls among the binding events; the receiver's name
  // is how the messenger finds the page's port among the window's listeners.
  const binding = randomName()
  const receiver = randomName()
  const syncAddress = `${PAGE_ORIGIN}/${randomName()}`
  const blockedKeys: KeyRule[] = []
  // New windows and embedded views are refused until the host decides otherwise. Navigation is
  // allowed by default, and stays undefined so that the script can be told whether a rule exists.
  let mayOpen = (_url: string) => false
  let mayNavigate: ((url: string) => boolean) | undefined
  let mayAttach = (_view: EmbeddedViewRequest) => false
  let isDestroyed = false
  let wantsDevTools = false
  let pieces: string[] = []
  let live:
    | { session: Session; targetId: string; frames: FrameTracker; messenger: HostMessenger }
    | undefined

  const eventOf = (frame: ShellFrame | undefined) => ({ frame, window: options.owner() })

  function askToOpen(carried: string): void {
    const url = addresses.fromCarrier(carried)
    if (mayOpen(url)) options.openWindow(url)
  }

  // Calls aren't awaited by the event listener, so a slow invoke holds up no later message, and
  // replies may leave in another order than the calls came.
  async function receive(message: PageMessage, frame: ShellFrame | undefined): Promise<void> {
    const { messenger } = live!
    switch (message.kind) {
      case 'piece':
        pieces.push(message.text)
        // Emptying the buffer while joining leaves it ready for the next split message. The pieces
        // '{"kind":"res' and 'ized"}' become one 'resized' message, which runs through this
        // function again.
        if (message.isLast) return receive(JSON.parse(pieces.splice(0).join('')), frame)
        return
      case 'ready':
        // Pieces of a message that the previous document never finished must not be joined to
        // those of the new one.
        pieces = []
        if (frame && !isBlankPage(frame.url)) options.onBegun()
        // Until the new port is found, posted messages wait in the messenger's queue.
        return messenger.reset()
      case 'invoke':
        return messenger.post(lightened(await hub.invoke(eventOf(frame), message), schemes.offer))
      case 'send':
        return hub.message(eventOf(frame), message.channel, message.args)
      case 'files': {
        // A failed lookup still answers under the same id, with an empty list, so the page isn't
        // left waiting.
        const value = await messenger.filePaths(message.id).catch(() => [])
        return messenger.post({ kind: 'reply', id: message.id, value })
      }
      case 'open':
        return askToOpen(message.url)
      case 'resized':
        return options.onResized()
      case 'painted':
        return options.onPainted()
    }
  }

  // The text is fixed when `attach` asks for it: keys blocked later, or a first navigation rule
  // set later, don't reach a script that has been registered already.
  function scriptText(): string {
    const names = { binding, receiver, syncAddress }
    const { embeddedViews = false, drawingRefusal } = options
    const staysOnAddress = mayNavigate !== undefined
    const parts = {
      names,
      schemes: addresses.schemes(),
      blockedKeys,
      embeddedViews,
      paintsPictures: drawingRefusal !== undefined,
      staysOnAddress,
    }
    // When the script can't be built with the bridge file, the host hears of it and the page
    // starts without its bridge.
    try {
      return pageScript({ ...parts, bridgeFile: options.bridge })
    } catch (error) {
      events.emit('bridge-error', options.bridge ?? '', error as Error)
      return pageScript(parts)
    }
  }

  /** Everything that must be in place before the page's first script runs. */
  async function attach(session: Session, targetId: string): Promise<void> {
    // The tracker and the listeners come before the enabling calls below, whose first events would
    // otherwise be missed. The target's id serves as the main frame's id throughout.
    const frames = createFrameTracker(session, addresses, targetId)
    live = { session, targetId, frames, messenger: createHostMessenger(session, receiver) }
    // Developer tools asked for before there was a target open now.
    if (wantsDevTools) options.devTools.open(targetId)
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name !== binding) return
      const message = JSON.parse(payload) as PageMessage
      // The sender is found by the browser's context id, not by anything in the payload, which the
      // page writes itself.
      void receive(message, frames.ofContext(executionContextId)).catch(() => {})
    })
    session.on('Inspector.targetCrashed', () => {
      events.emit('gone', { reason: 'crashed', exitCode: 0 })
    })
    returnToOwnPage(session, targetId, (url) => mayNavigate?.(url) ?? true)
    watchConsole(session, (line) => void events.emit('console', line))
    watchHangs(session, () => void events.emit('unresponsive'))

    const runFirst = (target: Session, source: string) =>
      target.send('Page.addScriptToEvaluateOnNewDocument', { source })
    // Sent together, without waiting for one another. The interceptor awaits this promise before
    // it lets the main document go on, so the first script finds its binding.
    const prepared = Promise.all([
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Log.enable'),
      session.send('Runtime.addBinding', { name: binding }),
      runFirst(session, scriptText()),
    ])
    // Shared by the page's session and those of embedded frames. `mainFrameId` stays the page's
    // own in both, so a frame's requests are never taken for the page's. Drawings are added for
    // the page's session only.
    const requests = {
      addresses,
      schemes,
      headerRules: context.headerRules,
      page,
      mainFrameId: targetId,
      prepared,
      syncAddress,
      icon: options.icon,
      answerSync: ({ frameId, request }: Paused) =>
        hub.answerSync(eventOf(frames.frame(frameId)), request.postData),
      // Only the main frame's documents are put to the navigation rule, under the address that the
      // host knows; without a rule they pass.
      allowDocument: ({ frameId, request }: Paused) =>
        frameId !== targetId || (mayNavigate?.(addresses.fromCarrier(request.url)) ?? true),
      ...(options.embeddedViews && { allowView: (url: string) => mayAttach({ url }) }),
    }
    await Promise.all([
      prepared,
      interceptRequests({
        session,
        ...requests,
        ...(options.drawingRefusal && {
          drawings: { paint: context.paintDrawing, refusal: options.drawingRefusal },
        }),
      }),
      judgeCertificates(session, context.acceptsCertificate),
      watchEmbeddedTargets(session, (frame) =>
        Promise.all([
          frame.send('Page.enable'),
          runFirst(frame, frameScript(addresses.schemes())),
          interceptRequests({ session: frame, ...requests }),
        ]),
      ),
    ])
  }

  const page: ShellPage = {
    isDestroyed: () => isDestroyed,
    // Before `attach` there is no messenger, and the message is dropped rather than kept.
    send: (channel, ...args) => live?.messenger.post({ kind: 'message', channel, args }),
    async evaluate<T>(expression: string): Promise<T> {
      if (!live) throw new Error('The page is not open')
      // A promise is awaited and its result comes back as a plain value, so the expression must
      // yield something that can be serialized.
      const { result, exceptionDetails } = await live.session.send('Runtime.evaluate', {
        expression,
        awaitPromise: true,
        returnByValue: true,
      })
      if (exceptionDetails)
        throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
      return result.value as T
    },
    getUrl: () => live?.frames.mainUrl() ?? '',
    openDevTools() {
      wantsDevTools = true
      if (live) options.devTools.open(live.targetId)
    },
    closeDevTools: options.devTools.close,
    on: events.on,
    blockKeys: (rules) => void blockedKeys.push(...rules),
    onWindowOpen: (decide) => void (mayOpen = decide),
    onNavigate: (decide) => void (mayNavigate = decide),
    onAttachView: (decide) => void (mayAttach = decide),
  }

  return {
    page,
    attach,
    /** Rejects with the browser's reason, such as "net::ERR_FILE_NOT_FOUND". */
    async navigate(url: string): Promise<void> {
      // The browser gets the carrier address, while the event and the error below keep the one
      // that the caller passed.
      const carried = addresses.toCarrier(url)
      const { errorText } = await live!.session.send('Page.navigate', { url: carried })
      if (!errorText) return
      // An aborted load gives -3, any other failure -2: 'net::ERR_FILE_NOT_FOUND' is reported as
      // -2 with that text as its description. The event goes out before the promise rejects.
      const code = errorText === 'net::ERR_ABORTED' ? -3 : -2
      events.emit('load-failed', { code, description: errorText, url, isMainFrame: true })
      throw new Error(`${errorText} loading '${url}'`)
    },
    askToOpen,
    /** Not for a page with others inside it, whose windows could be taken for ours. */
    async openBlankWindow(bounds: Partial<Rectangle>): Promise<void> {
      if (live && !isDestroyed && !options.embeddedViews)
        await openFromPage(live.session, live.targetId, bounds)
    },
    devToolsOpened: () => void events.emit('devtools-opened'),
    // Sets the flag only; closing the browser's window is up to the window that owns this page.
    destroy: () => void (isDestroyed = true),
  }
}
