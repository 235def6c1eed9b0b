/**
 * What the host needs of a desktop shell. Host code knows these types and nothing behind them,
 * so that another shell can take the place of the one in this folder.
 */

export interface Rectangle {
  x: number
  y: number
  width: number
  height: number
}

/** The frame that sent a request; `parent` is absent for a top-level frame. */
export interface ShellFrame {
  /** As host and page see it: `file:`, `app:` ..., never the address that carries it. */
  url: string
  parent?: ShellFrame
}

/** `frame` is absent when the sender has gone away meanwhile. */
export interface ShellRequestEvent {
  frame?: ShellFrame
  window?: ShellWindow
}

export type RequestHandler = (event: ShellRequestEvent, ...args: any[]) => unknown

export interface ShellPaths {
  /** Per-user data folder of the application. */
  userData: string
  logs: string
  temp: string
  home: string
  /** Files shipped beside the program. */
  resources: string
  /** The application's root, where `config.json` stands. */
  app: string
}

export interface AppEvents {
  'second-instance': () => void
  activate: (hasVisibleWindows: boolean) => void
  'window-all-closed': () => void
  /** Returning false holds this quit back. */
  'before-quit': () => boolean | void
  /** Returning true lets the certificate pass. */
  'certificate-error': (details: { url: string; error: string }) => boolean
  'child-process-gone': (details: { type: string; reason: string; exitCode: number }) => void
  /** Every page that comes into being: windows, embedded views, windows opened from pages. */
  'page-created': (page: ShellPage) => void
}

export interface ShellApp {
  setName(name: string): void
  setAboutName(name: string): void
  setDockIcon(path: string): void
  /** Before ready; browser switches such as `autoplay-policy`. */
  appendSwitch(name: string, value?: string): void
  /** False when another instance holds the lock; that one is told and gets `second-instance`. */
  requestInstanceLock(): boolean
  whenReady(): Promise<void>
  on<K extends keyof AppEvents>(event: K, listener: AppEvents[K]): void
  quit(): void
  exit(status: number): never
  /** Starts the program anew once this process has ended. */
  relaunch(): void
}

/** What a browser decides by itself, such as the look of title bars, this folder's shell leaves to it. */
export interface WindowOptions {
  title: string
  width: number
  height: number
  x?: number
  y?: number
  minWidth?: number
  minHeight?: number
  backgroundColor?: string
  icon?: string
  show?: boolean
  frame?: boolean
  resizable?: boolean
  minimizable?: boolean
  maximizable?: boolean
  fullscreenable?: boolean
  titleBar?: 'default' | 'hiddenInset'
  windowControls?: { x: number; y: number }
  /** Script that runs before the page's own; see `BridgePort` in `src/shared`. */
  bridge?: string
  embeddedViews?: boolean
  /**
   * What stands in the place of a drawing (SVG) that takes too long to paint. A page with this text only
   * paints plain ones itself, and shows pictures of all others.
   */
  drawingRefusal?: () => string
  keepTitle?: boolean
}

export interface WindowEvents {
  'ready-to-show': () => void
  /** Something of the page is on the screen for the first time. */
  painted: () => void
  close: () => void
  closed: () => void
  resize: () => void
  move: () => void
  maximize: () => void
  unmaximize: () => void
  'enter-full-screen': () => void
  'leave-full-screen': () => void
}

export interface ShellWindow {
  readonly id: number
  readonly page: ShellPage
  /** Rejects when the page can't be loaded. */
  loadFile(path: string): Promise<void>
  loadUrl(url: string): Promise<void>
  show(): void
  focus(): void
  minimize(): void
  maximize(): void
  restore(): void
  close(): void
  destroy(): void
  isDestroyed(): boolean
  isVisible(): boolean
  isFocused(): boolean
  isMinimized(): boolean
  /** True as well for a minimised window that will come back maximised. */
  isMaximized(): boolean
  isFullScreen(): boolean
  getBounds(): Rectangle
  /** The bounds that the window returns to from maximised or full screen. */
  getNormalBounds(): Rectangle
  setBounds(bounds: Partial<Rectangle>): void
  setBackgroundColor(color: string): void
  on<K extends keyof WindowEvents>(event: K, listener: WindowEvents[K]): void
}

/** A key press, with the key's name in lower case; absent modifiers don't matter. */
export interface KeyRule {
  key: string
  control?: boolean
  meta?: boolean
  shift?: boolean
  alt?: boolean
}

export interface ConsoleLine {
  level: 'debug' | 'info' | 'warning' | 'error'
  message: string
  source: string
  line: number
}

export interface PageEvents {
  gone: (details: { reason: string; exitCode: number }) => void
  unresponsive: () => void
  'bridge-error': (path: string, error: Error) => void
  'load-failed': (details: {
    code: number
    description: string
    url: string
    isMainFrame: boolean
  }) => void
  console: (line: ConsoleLine) => void
  'devtools-opened': () => void
}

export interface EmbeddedViewRequest {
  url: string
}

export interface ShellPage {
  isDestroyed(): boolean
  /** One-way message to the page's bridge. */
  send(channel: string, ...args: unknown[]): void
  /** Evaluates constant script text in the page; nothing from outside may become part of it. */
  evaluate<T>(script: string): Promise<T>
  getUrl(): string
  openDevTools(): void
  closeDevTools(): void
  on<K extends keyof PageEvents>(event: K, listener: PageEvents[K]): void
  /** Before the page loads: these presses reach neither the page nor the browser. */
  blockKeys(rules: KeyRule[]): void
  /** True lets the page open the address in a window of the application. */
  onWindowOpen(decide: (url: string) => boolean): void
  /** True lets the main frame go to the address. */
  onNavigate(decide: (url: string) => boolean): void
  /** True lets an embedded view attach. */
  onAttachView(decide: (view: EmbeddedViewRequest) => boolean): void
}

export interface HeaderRequest {
  url: string
  resourceType: string
  /** The page that asked itself; absent for requests of the frames inside it. */
  page?: ShellPage
  /** Origin as the browser states it; a response must name this one to allow reading. */
  origin: string
  headers: Record<string, string>
}

export interface HeaderRules {
  /** Host names whose requests pass through the two functions; a leading "*." takes sub-domains. */
  hosts: string[]
  /** Undefined leaves the headers as they are. */
  request?(details: HeaderRequest): Record<string, string> | undefined
  response?(details: HeaderRequest): Record<string, string> | undefined
}

export interface FileFilter {
  name: string
  extensions: string[]
}

export interface OpenDialogOptions {
  title?: string
  defaultPath?: string
  filters?: FileFilter[]
  properties?: Array<'openFile' | 'openDirectory' | 'multiSelections'>
}

export interface SaveDialogOptions {
  title?: string
  defaultPath?: string
  filters?: FileFilter[]
}

export interface MenuItem {
  label?: string
  /** A standard action such as `copy`, `quit` or `togglefullscreen`. */
  role?: string
  type?: 'separator'
  accelerator?: string
  click?: () => void
  submenu?: MenuItem[]
}

export interface Shell {
  /** True for an installed build, false when the program runs out of its build folder. */
  readonly isPackaged: boolean
  readonly paths: ShellPaths
  /** Of the shell itself. */
  readonly version: string
  /** Of the application, from its package. */
  readonly appVersion: string
  readonly app: ShellApp
  readonly windows: {
    create(options: WindowOptions): ShellWindow
    all(): ShellWindow[]
    focused(): ShellWindow | undefined
  }
  readonly channels: {
    /** Request with a reply; a second handler for one name replaces the first. */
    handle(channel: string, handler: RequestHandler): void
    removeHandler(channel: string): void
    onMessage(channel: string, handler: RequestHandler): void
    /** Answered while the page waits; the handler must not be asynchronous. */
    onSync(channel: string, handler: RequestHandler): void
  }
  readonly schemes: {
    /** Before ready: standard, secure, with fetch, CORS and streaming. */
    registerPrivileged(schemes: string[]): void
    handle(scheme: string, handler: (request: Request) => Response | Promise<Response>): void
    /** Lets the program's pages run scripts and frames of these sites, whatever their own policy says. */
    allowScripts(origins: string[]): void
    /** The same for pictures. */
    allowImages(origins: string[]): void
    /** Shows the pages of a development server as if they were the built ones. */
    takePagesFrom(origin: string): void
  }
  readonly network: {
    addHeaderRules(rules: HeaderRules): void
  }
  readonly dialogs: {
    /** Empty when the user cancelled. */
    open(options: OpenDialogOptions, parent?: ShellWindow): Promise<string[]>
    /** Undefined when the user cancelled. */
    save(options: SaveDialogOptions, parent?: ShellWindow): Promise<string | undefined>
    /** Shown before any window exists; returns at once. */
    error(title: string, message: string): void
  }
  readonly opener: {
    openExternal(url: string): Promise<void>
    /** The text of the failure, empty when it went well. */
    openPath(path: string): Promise<string>
    showItemInFolder(path: string): void
  }
  readonly clipboard: {
    /** The bytes as the system keeps them; empty when the clipboard holds no such format. */
    read(format: string): Promise<Buffer>
  }
  /** The first of these may take a while: the system may ask the user before it gives the key out. */
  readonly secrets: {
    isAvailable(): Promise<boolean>
    /** Name of the key store in use, for example `basic_text` when nothing protects the key. */
    backend(): Promise<string>
    encrypt(text: string): Promise<Buffer>
    decrypt(data: Buffer): Promise<string>
  }
  readonly screen: {
    primaryWorkArea(): Rectangle
    workAreas(): Rectangle[]
    prefersDark(): boolean
    /** The displays are others than the answers so far have said. */
    onChanged(listener: () => void): void
  }
  /** Undefined: no menu. Platforms without an application menu accept the call. */
  setMenu(items: MenuItem[] | undefined): void
}
