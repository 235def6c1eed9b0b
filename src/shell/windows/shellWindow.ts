import { existsSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import type { Session } from '../browser/connection'
import { createEmitter } from '../emitter'
import type { ShellWindow, WindowEvents, WindowOptions } from '../types'
import type { PageContext } from './context'
import type { DevTools } from './devTools'
import { createShellPage } from './shellPage'
import { createWindowPlace } from './windowPlace'

/** How long the next window may wait for this one's page to begin. */
const SETTLE_MS = 500

interface WindowHost {
  /** Has the browser open a window for this one; `attach` follows. */
  open(window: ManagedWindow): Promise<void>
  openPopup(url: string): void
  closed(window: ManagedWindow): void
  /** Absent while no browser runs. */
  browser(): Session | undefined
  devTools: DevTools
}

/**
 * A browser has no hidden windows, so a window opens when it is first shown; until then its page
 * counts as ready as soon as its file is there.
 */
export function createShellWindow(
  id: number,
  options: WindowOptions,
  context: PageContext,
  host: WindowHost,
) {
  const events = createEmitter<WindowEvents>()
  const emit = (event: keyof WindowEvents) => void (isDestroyed || events.emit(event))
  const place = createWindowPlace({ options, emit, browser: host.browser })
  let targetId: string | undefined
  let wantsVisible = false
  let isOpening = false
  let isDestroyed = false
  let address = ''
  let settle = () => {}
  const settled = new Promise<void>((resolve) => (settle = resolve))

  const managedPage = createShellPage(context, {
    bridge: options.bridge,
    icon: options.icon,
    embeddedViews: options.embeddedViews,
    drawingRefusal: options.drawingRefusal,
    owner: () => window,
    devTools: host.devTools,
    openWindow: host.openPopup,
    onResized: () => void place.refresh(),
    onBegun: () => settle(),
    onPainted: () => emit('painted'),
  })

  async function open(): Promise<void> {
    if (targetId || isOpening || isDestroyed) return
    isOpening = true
    await host.open(managed)
  }

  async function load(url: string): Promise<void> {
    address = url
    if (targetId) await managedPage.navigate(url)
    setImmediate(() => emit('ready-to-show'))
  }

  function gone(): void {
    if (isDestroyed) return
    // A window that never opened has no place to remember.
    if (targetId) events.emit('close')
    isDestroyed = true
    settle()
    place.closed()
    managedPage.destroy()
    events.emit('closed')
    host.closed(managed)
  }

  /** Asks the browser about the window that it shows for this one; it may have closed it already. */
  function tell(method: 'Target.closeTarget' | 'Target.activateTarget'): void {
    if (!targetId) return
    void host
      .browser()
      ?.send(method, { targetId })
      .catch(() => {})
  }

  function close(): void {
    if (isDestroyed) return
    gone()
    tell('Target.closeTarget')
  }

  const isShown = () => wantsVisible && !isDestroyed && !place.isMinimized()

  const window: ShellWindow = {
    id,
    page: managedPage.page,
    async loadFile(path) {
      if (!existsSync(path)) throw new Error(`No such page: ${path}`)
      await load(pathToFileURL(path).href)
    },
    loadUrl: load,
    show() {
      wantsVisible = true
      if (targetId && place.isMinimized()) place.restore()
      else void open()
    },
    focus: () => tell('Target.activateTarget'),
    minimize: () => place.enter('minimized'),
    maximize: () => place.enter('maximized'),
    restore: place.restore,
    close,
    destroy: close,
    isDestroyed: () => isDestroyed,
    isVisible: isShown,
    isFocused: isShown,
    isMinimized: place.isMinimized,
    isMaximized: place.isMaximized,
    isFullScreen: place.isFullScreen,
    getBounds: place.rectangle,
    getNormalBounds: place.rectangle,
    setBounds: place.set,
    setBackgroundColor: (color) => void (options.backgroundColor = color),
    on: events.on,
  }

  const managed = {
    window,
    options,
    bounds: place.wanted,
    devToolsOpened: managedPage.devToolsOpened,
    askToOpen: managedPage.askToOpen,
    openBlankWindow: managedPage.openBlankWindow,
    open,
    /** The window has begun with its page, or takes too long. */
    settled,
    /**
     * The browser has opened the window. All that the page needs is sent at once, in order, without
     * waiting for replies: the page's process is only starting.
     */
    async attach(root: Session, session: Session, target: string): Promise<void> {
      targetId = target
      const work = [managedPage.attach(session, target), place.opened(root, target)]
      if (address) work.push(managedPage.navigate(address).catch(() => {}))
      setTimeout(settle, SETTLE_MS)
      await Promise.all(work)
      if (!wantsVisible) place.enter('minimized')
    },
    /** The browser has closed the window, for example by its close button. */
    lost: gone,
  }
  return managed
}

export type ManagedWindow = ReturnType<typeof createShellWindow>
