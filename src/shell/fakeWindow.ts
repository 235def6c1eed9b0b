/*
 * Stands in for a window and its page, keeping their state in plain variables. The host calls the
 * usual methods, which change that state or add to `actions` and `sent`; the test reads these and
 * emits events in the user's place. Loading and closing emit their events within the call itself,
 * so no waiting is needed.
 */
import { createEmitter } from './emitter'
import type {
  EmbeddedViewRequest,
  KeyRule,
  PageEvents,
  Rectangle,
  ShellPage,
  ShellWindow,
  WindowEvents,
  WindowOptions,
} from './types'

function createFakePage() {
  const events = createEmitter<PageEvents>()
  const sent: Array<[channel: string, ...args: unknown[]]> = []
  const blockedKeys: KeyRule[] = []
  // Used until the host sets its own: no new windows, no embedded views, free navigation. Setters
  // replace the entries of this object, so tests should call through `decisions` and not keep a
  // function from it.
  const decisions = {
    open: (_url: string) => false,
    navigate: (_url: string) => true,
    attachView: (_view: EmbeddedViewRequest) => false,
  }
  let url = ''
  let isDestroyed = false
  const page: ShellPage = {
    isDestroyed: () => isDestroyed,
    send: (channel, ...args) => void sent.push([channel, ...args]),
    evaluate: () => Promise.reject(new Error('A fake page runs no scripts')),
    getUrl: () => url,
    openDevTools: () => events.emit('devtools-opened'),
    closeDevTools: () => {},
    on: events.on,
    blockKeys: (rules) => void blockedKeys.push(...rules),
    onWindowOpen: (decide) => void (decisions.open = decide),
    onNavigate: (decide) => void (decisions.navigate = decide),
    onAttachView: (decide) => void (decisions.attachView = decide),
  }
  return {
    ...page,
    /** Messages that the host has sent to the page. */
    sent,
    blockedKeys,
    /** Asks the host as a page would that opens a window, leaves or embeds another site. */
    decisions,
    emit: events.emit,
    load: (address: string) => void (url = address),
    destroy: () => void (isDestroyed = true),
  }
}

/** A window without a screen; the test plays the user and emits the events. */
export function createFakeWindow(id: number, options: WindowOptions) {
  const events = createEmitter<WindowEvents>()
  const page = createFakePage()
  const state = { visible: options.show !== false, destroyed: false, mode: 'normal' }
  const { x = 0, y = 0, width, height } = options
  let bounds: Rectangle = { x, y, width, height }

  /** What the host did with the window, in order. */
  const actions: string[] = []

  // `actions` gets the name of the call and `state.mode` the result, as with 'maximize' and
  // 'maximized'.
  const enter = (mode: string, action: string) => () => {
    actions.push(action)
    state.mode = mode
  }
  async function loadUrl(url: string): Promise<void> {
    // The address is set first, so a listener of `ready-to-show` can already read it.
    page.load(url)
    events.emit('ready-to-show')
  }
  function close(): void {
    // Makes a second close silent, also one called from a `closed` listener. During `close` the
    // window still counts as alive; by `closed` both it and its page are destroyed.
    if (state.destroyed) return
    events.emit('close')
    state.destroyed = true
    page.destroy()
    events.emit('closed')
  }

  const window: ShellWindow = {
    id,
    page,
    loadUrl,
    loadFile: (path) => loadUrl(`file://${path}`),
    show() {
      actions.push('show')
      state.visible = true
    },
    focus: () => void actions.push('focus'),
    minimize: enter('minimized', 'minimize'),
    maximize: enter('maximized', 'maximize'),
    restore: enter('normal', 'restore'),
    close,
    destroy: close,
    isDestroyed: () => state.destroyed,
    isVisible: () => state.visible,
    isFocused: () => state.visible,
    isMinimized: () => state.mode === 'minimized',
    isMaximized: () => state.mode === 'maximized',
    isFullScreen: () => state.mode === 'fullscreen',
    getBounds: () => bounds,
    getNormalBounds: () => bounds,
    // Merges, so `{ width: 800 }` leaves position and height alone. It makes a new object, and
    // bounds read earlier do not change.
    setBounds: (next) => void (bounds = { ...bounds, ...next }),
    setBackgroundColor: () => {},
    on: events.on,
  }
  // `page` is the object that `window` already holds, listed again so that its type includes
  // `sent` and `decisions`.
  return { ...window, page, options, actions, emit: events.emit }
}

export type FakeWindow = ReturnType<typeof createFakeWindow>
