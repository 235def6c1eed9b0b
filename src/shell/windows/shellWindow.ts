import { existsSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import type { Session } from '../browser/connection'
import { createEmitter } from '../emitter'
import type { Rectangle, ShellWindow, WindowEvents, WindowOptions } from '../types'
import type { PageContext } from './context'
import { createShellPage } from './shellPage'

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

export interface WindowHost {
  /** Has the browser open a window for this one; `attach` follows. */
  open(window: ManagedWindow): Promise<void>
  openPopup(url: string): void
  closed(window: ManagedWindow): void
  /** Absent while no browser runs. */
  browser(): Session | undefined
}

export interface Attachment {
  session: Session
  targetId: string
  userAgent: string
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
  const { x, y, width, height } = options
  let bounds: Partial<Rectangle> & Pick<Rectangle, 'width' | 'height'> = { x, y, width, height }
  let state: WindowState = 'normal'
  let attached: (Attachment & { windowId: number }) | undefined
  let wantsVisible = false
  let isOpening = false
  let isDestroyed = false
  let address = ''

  const managedPage = createShellPage(context, {
    kind: 'window',
    bridge: options.bridge,
    owner: () => window,
    openWindow: host.openPopup,
    onResized: () => void refreshBounds(),
  })

  const normalBounds = (): Rectangle => ({ ...bounds, x: bounds.x ?? 0, y: bounds.y ?? 0 })

  async function apply(next: Partial<Rectangle> & { state?: WindowState }): Promise<void> {
    if (!attached) return
    const { state: windowState, x: left, y: top, width: w, height: h } = next
    const change = windowState ? { windowState } : { left, top, width: w, height: h }
    const { windowId } = attached
    await host
      .browser()
      ?.send('Browser.setWindowBounds', { windowId, bounds: change })
      .catch(() => {})
    await refreshBounds()
  }

  function noteState(next: WindowState): void {
    if (next === state) return
    const previous = state
    state = next
    if (next === 'maximized') events.emit('maximize')
    else if (previous === 'maximized') events.emit('unmaximize')
    if (next === 'fullscreen') events.emit('enter-full-screen')
    else if (previous === 'fullscreen') events.emit('leave-full-screen')
  }

  /** The browser tells of no move, so the watch below asks for it as well. */
  async function refreshBounds(): Promise<void> {
    if (!attached || isDestroyed) return
    const { windowId } = attached
    const reply = await host
      .browser()
      ?.send('Browser.getWindowBounds', { windowId })
      .catch(() => undefined)
    if (!reply || isDestroyed) return
    const { left = 0, top = 0, width: w = 0, height: h = 0, windowState = 'normal' } = reply.bounds
    if (windowState === 'normal') {
      const before = normalBounds()
      bounds = { x: left, y: top, width: w, height: h }
      if (before.width !== w || before.height !== h) events.emit('resize')
      if (before.x !== left || before.y !== top) events.emit('move')
    }
    noteState(windowState)
  }

  const watch = setInterval(() => void refreshBounds(), 1_000)
  watch.unref()

  async function open(): Promise<void> {
    if (attached || isOpening || isDestroyed) return
    isOpening = true
    await host.open(managed)
  }

  async function load(url: string): Promise<void> {
    address = url
    if (attached) await managedPage.navigate(url)
    else setImmediate(() => void (isDestroyed || events.emit('ready-to-show')))
  }

  function gone(): void {
    if (isDestroyed) return
    isDestroyed = true
    clearInterval(watch)
    managedPage.destroy()
    events.emit('closed')
    host.closed(managed)
  }

  function close(): void {
    if (isDestroyed) return
    events.emit('close')
    const targetId = attached?.targetId
    gone()
    if (targetId)
      void host
        .browser()
        ?.send('Target.closeTarget', { targetId })
        .catch(() => {})
  }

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
      if (attached && state === 'minimized') void apply({ state: 'normal' })
      else void open()
    },
    hide() {
      wantsVisible = false
      void apply({ state: 'minimized' })
    },
    focus() {
      const targetId = attached?.targetId
      if (targetId)
        void host
          .browser()
          ?.send('Target.activateTarget', { targetId })
          .catch(() => {})
    },
    minimize: () => void apply({ state: 'minimized' }),
    maximize() {
      if (attached) void apply({ state: 'maximized' })
      else state = 'maximized'
    },
    restore: () => void apply({ state: 'normal' }),
    setFullScreen: (on) => void apply({ state: on ? 'fullscreen' : 'normal' }),
    close,
    destroy: close,
    isDestroyed: () => isDestroyed,
    isVisible: () => wantsVisible && state !== 'minimized',
    isFocused: () => wantsVisible && state !== 'minimized',
    isMinimized: () => state === 'minimized',
    isMaximized: () => state === 'maximized',
    isFullScreen: () => state === 'fullscreen',
    getBounds: normalBounds,
    getNormalBounds: normalBounds,
    setBounds(next) {
      bounds = { ...bounds, ...next }
      void apply(normalBounds())
    },
    setBackgroundColor: (color) => void (options.backgroundColor = color),
    on: events.on,
  }

  const managed = {
    window,
    options,
    bounds: () => bounds,
    address: () => address,
    open,
    async attach(next: Attachment): Promise<void> {
      const { windowId } = await host
        .browser()!
        .send('Browser.getWindowForTarget', { targetId: next.targetId })
      const wanted = state
      state = 'normal'
      attached = { ...next, windowId }
      await managedPage.attach(next.session, next.userAgent)
      if (address) await managedPage.navigate(address).catch(() => {})
      if (wanted === 'maximized') await apply({ state: wanted })
      if (!wantsVisible) await apply({ state: 'minimized' })
      await refreshBounds()
    },
    /** The browser has closed the window, for example by its close button. */
    lost(): void {
      if (isDestroyed) return
      events.emit('close')
      gone()
    },
  }
  return managed
}

export type ManagedWindow = ReturnType<typeof createShellWindow>
