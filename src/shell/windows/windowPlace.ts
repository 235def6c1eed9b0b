import type Protocol from 'devtools-protocol'
import type { Session } from '../browser/connection'
import type { Rectangle, WindowEvents, WindowOptions } from '../types'

type Bounds = Protocol.Browser.Bounds
export type WindowState = NonNullable<Bounds['windowState']>

/** The browser tells of no move, so it is asked now and then. */
const WATCH_EVERY_MS = 1_000
/** A window that was made too small grows back once the user lets go of it. */
const GROW_BACK_MS = 300

interface PlaceOptions {
  options: WindowOptions
  emit(event: keyof WindowEvents): void
  /** Absent while no browser runs. */
  browser(): Session | undefined
}

/** Where a window stands and how; known before it opens, and kept up to date afterwards. */
export function createWindowPlace({ options, emit, browser }: PlaceOptions) {
  const { x, y, width, height, minWidth = 0, minHeight = 0 } = options
  let bounds: Partial<Rectangle> & Pick<Rectangle, 'width' | 'height'> = { x, y, width, height }
  let state: WindowState = 'normal'
  /** What a minimised window returns to. */
  let underlying: WindowState = 'normal'
  let windowId: Promise<number> | undefined
  let growing: NodeJS.Timeout | undefined

  const rectangle = (): Rectangle => ({ ...bounds, x: bounds.x ?? 0, y: bounds.y ?? 0 })
  const asBounds = ({ x: left, y: top, ...size }: Partial<Rectangle>): Bounds => ({
    left,
    top,
    ...size,
  })

  function noteState(next: WindowState): void {
    state = next
    if (next === 'minimized' || next === underlying) return
    const previous = underlying
    underlying = next
    if (next === 'maximized') emit('maximize')
    else if (previous === 'maximized') emit('unmaximize')
    if (next === 'fullscreen') emit('enter-full-screen')
    else if (previous === 'fullscreen') emit('leave-full-screen')
  }

  function keepMinimum(): void {
    clearTimeout(growing)
    if (bounds.width >= minWidth && bounds.height >= minHeight) return
    growing = setTimeout(() => {
      const size = {
        width: Math.max(bounds.width, minWidth),
        height: Math.max(bounds.height, minHeight),
      }
      void change(size)
    }, GROW_BACK_MS)
  }

  function note({ left = 0, top = 0, width: w = 0, height: h = 0, windowState }: Bounds): void {
    const next = windowState ?? 'normal'
    if (next === 'normal') {
      const before = rectangle()
      bounds = { x: left, y: top, width: w, height: h }
      if (before.width !== w || before.height !== h) emit('resize')
      if (before.x !== left || before.y !== top) emit('move')
      keepMinimum()
    }
    noteState(next)
  }

  async function refresh(): Promise<void> {
    const id = await windowId
    if (id === undefined) return
    const reply = await browser()?.send('Browser.getWindowBounds', { windowId: id })
    if (reply && windowId) note(reply.bounds)
  }

  async function change(next: Bounds): Promise<void> {
    const id = await windowId
    if (id === undefined) return
    await browser()?.send('Browser.setWindowBounds', { windowId: id, bounds: next })
    await refresh()
  }

  async function restore(): Promise<void> {
    const wanted = underlying
    await change({ windowState: 'normal' })
    // Not every system brings a window back as it was.
    if (wanted === 'maximized' && underlying !== wanted) await change({ windowState: wanted })
  }

  // A window that has gone meanwhile needs no place.
  const quietly = (work: Promise<void>) => work.catch(() => {})
  const watch = setInterval(() => void quietly(refresh()), WATCH_EVERY_MS)
  watch.unref()

  return {
    wanted: () => bounds,
    rectangle,
    isMinimized: () => state === 'minimized',
    /** True as well for a minimised window that will come back maximised. */
    isMaximized: () => (state === 'minimized' ? underlying : state) === 'maximized',
    isFullScreen: () => state === 'fullscreen',
    refresh: () => quietly(refresh()),
    set(next: Partial<Rectangle>): void {
      bounds = { ...bounds, ...next }
      void quietly(change(asBounds(next)))
    },
    enter(next: WindowState): void {
      if (windowId) void quietly(change({ windowState: next }))
      else state = next
    },
    restore(): void {
      if (windowId)
        void quietly(state === 'minimized' ? restore() : change({ windowState: 'normal' }))
      else state = 'normal'
    },
    /** The browser has opened the window, perhaps at a place of its own choice. */
    async opened(root: Session, targetId: string): Promise<void> {
      const found = root.send('Browser.getWindowForTarget', { targetId })
      windowId = found.then((reply) => reply.windowId)
      const wanted = { bounds, state }
      state = 'normal'
      const { bounds: actual } = await found
      const place = asBounds(wanted.bounds)
      const isThere = Object.entries(place).every(
        ([name, value]) => value === undefined || actual[name as keyof Bounds] === value,
      )
      if (!isThere) await change(place)
      if (wanted.state !== 'normal') await change({ windowState: wanted.state })
      await refresh()
    },
    closed(): void {
      clearInterval(watch)
      clearTimeout(growing)
      windowId = undefined
    },
  }
}
