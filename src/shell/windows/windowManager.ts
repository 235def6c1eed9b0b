import { setTimeout as wait } from 'node:timers/promises'
import type Protocol from 'devtools-protocol'
import type { Session } from '../browser/connection'
import type { LaunchOptions } from '../launch/browserArguments'
import { blankPage, startBrowser } from '../launch/browserProcess'
import type { BrowserProcess } from '../launch/browserProcess'
import { prepareProfile } from '../launch/profile'
import { PAGE_ORIGIN } from '../schemes/addresses'
import type { Rectangle, ShellPage, ShellWindow, WindowOptions } from '../types'
import type { PageContext } from './context'
import { createDevTools } from './devTools'
import { createDrawingPainter } from './drawingPainter'
import { judgeOpenedWindow } from './openedByFrame'
import { createShellWindow } from './shellWindow'
import type { ManagedWindow } from './shellWindow'

type TargetInfo = Protocol.Target.TargetInfo

/** The browser of the last run may still be closing. */
const START_ATTEMPTS = 20
const START_PAUSE_MS = 250
/** A page that hasn't opened a window by then has crashed or hangs. */
const OPENING_PATIENCE_MS = 2_000

interface WindowManagerEvents {
  pageCreated(page: ShellPage): void
  allClosed(): void
  browserGone(exitCode: number | null): void
  failed(error: Error): void
  /** The browser itself wants to show a window, as when its icon in the dock is clicked. */
  asked(): void
  /** Where a window without a place of its own goes; undefined when the displays are unknown. */
  workArea(): Rectangle | undefined
}

/** Every window opens blank: its own page must not load before the layer has attached to it. */
const blankPageOf = ({ window, options }: ManagedWindow) =>
  blankPage(window.id, options.title, options.backgroundColor)

/** As an application does, the page pastes without a question from the browser. */
function allowClipboard(root: Session): void {
  for (const name of ['clipboard-read', 'clipboard-write'])
    root
      .send('Browser.setPermission', {
        permission: { name },
        setting: 'granted',
        origin: PAGE_ORIGIN,
      })
      .catch(() => {})
}

export function createWindowManager(
  launch: LaunchOptions,
  shared: Omit<PageContext, 'paintDrawing'>,
  events: WindowManagerEvents,
) {
  const windows = new Set<ManagedWindow>()
  const byTarget = new Map<string, ManagedWindow>()
  /** Windows that wait for the browser to open them, in the order of their requests. */
  const opening: ManagedWindow[] = []
  /** For windows that another one's page opens: that other one. */
  const openers = new WeakMap<ManagedWindow, ManagedWindow>()
  let latest: ManagedWindow | undefined
  let starting: Promise<BrowserProcess> | undefined
  let browser: BrowserProcess | undefined
  let toldFailure: Error | undefined
  let lastId = 0
  const paintDrawing = createDrawingPainter(() => browser?.connection.browser)
  const context = { ...shared, paintDrawing }
  const devTools = createDevTools(
    () => browser?.connection.browser,
    () => windows.forEach((one) => one.devToolsOpened()),
  )

  function lostBrowser(exitCode: number | null): void {
    browser = undefined
    starting = undefined
    const open = [...byTarget.values()]
    byTarget.clear()
    if (open.length > 0 && exitCode !== 0) events.browserGone(exitCode)
    for (const window of open) window.lost()
    for (const window of opening.splice(0))
      // It went in order, because its only window was closed while the next one was on its way.
      if (exitCode === 0) void host.open(window)
      else window.lost()
  }

  function targetArrived(root: Session, session: Session, target: TargetInfo): void {
    devTools.arrived(target)
    const isPage = target.type === 'page'
    const opener = byTarget.get(target.openerId ?? '')
    const isFor = (one: ManagedWindow) =>
      opener ? openers.get(one) === opener : blankPageOf(one) === target.url
    const expected = isPage ? opening.findIndex(isFor) : -1
    const [window] = expected < 0 ? [] : opening.splice(expected, 1)
    if (window) {
      byTarget.set(target.targetId, window)
      window.attach(root, session, target.targetId).catch((error: Error) => {
        // A window that was closed meanwhile is no failure.
        if (byTarget.has(target.targetId)) console.error(`Window: ${error.message}`)
      })
    }
    if (!isPage || window)
      return void session.send('Runtime.runIfWaitingForDebugger').catch(() => {})

    const close = () =>
      void root.send('Target.closeTarget', { targetId: target.targetId }).catch(() => {})
    if (opener) return void judgeOpenedWindow(session, opener.askToOpen, close).catch(() => {})
    // Opened by a shortcut of the browser or from outside.
    close()
    events.asked()
  }

  function listen(root: Session): void {
    root.on('Target.attachedToTarget', ({ sessionId, targetInfo }) =>
      targetArrived(root, root.child(sessionId), targetInfo),
    )
    root.on('Target.detachedFromTarget', ({ sessionId, targetId }) => {
      root.child(sessionId).forget()
      devTools.gone(targetId ?? '')
      const window = byTarget.get(targetId ?? '')
      byTarget.delete(targetId ?? '')
      window?.lost()
    })
    const options = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }
    root.send('Target.setAutoAttach', options).catch(() => {})
  }

  async function start(first: ManagedWindow): Promise<BrowserProcess> {
    prepareProfile(
      launch.profile,
      [...windows].map((window) => ({ url: blankPageOf(window), bounds: window.bounds() })),
    )
    for (let attempt = 1; attempt <= START_ATTEMPTS; attempt++) {
      browser = startBrowser(launch, blankPageOf(first), first.bounds())
      listen(browser.connection.browser)
      if (await browser.started) {
        allowClipboard(browser.connection.browser)
        void browser.exited.then(lostBrowser)
        return browser
      }
      await wait(START_PAUSE_MS)
    }
    throw new Error('The browser ends as soon as it is started')
  }

  async function open(window: ManagedWindow): Promise<void> {
    const previous = latest
    latest = window
    opening.push(window)
    if (!starting) {
      starting = start(window)
      await starting
      return
    }
    const process = await starting
    // One after the other: the first one is there sooner, and the others hardly later.
    await previous?.settled
    const isWaiting = () => opening.includes(window) && process === browser
    // Without a screen it would be fitted into one of 800 by 600.
    if (previous && !launch.harness.headless && isWaiting()) {
      openers.set(window, previous)
      const opened = previous.openBlankWindow(window.bounds()).catch(() => {})
      await Promise.race([opened, wait(OPENING_PATIENCE_MS)])
    }
    if (isWaiting()) await process.openAppWindow(blankPageOf(window))
  }

  const host = {
    open: (window: ManagedWindow) =>
      open(window).catch((error: Error) => {
        // Windows that waited for the same browser share its failure.
        if (error !== toldFailure) events.failed(error)
        toldFailure = error
        // Where no browser shows a window, the hidden ones can't open either.
        for (const one of byTarget.size > 0 ? [window] : [...windows]) one.lost()
      }),
    openPopup(url: string): void {
      const window = create({ title: '', width: 1024, height: 768 })
      void window.loadUrl(url).then(() => window.show())
    },
    closed(window: ManagedWindow): void {
      windows.delete(window)
      if (opening.includes(window)) opening.splice(opening.indexOf(window), 1)
      if (windows.size === 0) events.allClosed()
    },
    browser: (): Session | undefined => browser?.connection.browser,
    devTools,
  }

  function centred({ width, height }: WindowOptions): { x?: number; y?: number } {
    const area = events.workArea()
    if (!area) return {}
    const middle = (start: number, room: number, size: number) =>
      start + Math.max(0, Math.round((room - size) / 2))
    return {
      x: middle(area.x, area.width, width),
      y: middle(area.y, area.height, height),
    }
  }

  function create(options: WindowOptions): ShellWindow {
    const placed = options.x === undefined ? { ...options, ...centred(options) } : { ...options }
    const managed = createShellWindow(++lastId, placed, context, host)
    windows.add(managed)
    events.pageCreated(managed.window.page)
    // The browser takes its time to start, so it does that while the host prepares the first window.
    if (!starting) setImmediate(() => void (starting ?? managed.open()))
    return managed.window
  }

  return {
    create,
    all: () => [...windows].map((managed) => managed.window),
    focused: () => [...windows].map((managed) => managed.window).find((one) => one.isFocused()),
    async closeBrowser(): Promise<void> {
      opening.length = 0
      const running = browser ?? (await starting?.catch(() => undefined))
      await running?.close()
    },
  }
}
