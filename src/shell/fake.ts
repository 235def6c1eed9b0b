/*
 * Builds a shell that lives in memory, so host code can run in a test with no browser or desktop.
 * Calls to the system are mostly written to `calls` or answered with fixed values, while events
 * and channels use the real emitter and hub. The returned object has two sides: `shell` goes to
 * the host code, and the rest lets the test act as page, user or system and look at what the host
 * did.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createChannelHub } from './channels/channelHub'
import { createEmitter } from './emitter'
import { createFakeWindow } from './fakeWindow'
import type { FakeWindow } from './fakeWindow'
import type { AppEvents, HeaderRules, MenuItem, Shell, ShellFrame, ShellPaths } from './types'

interface FakeShellOptions {
  /** Folder that holds all the others; a fresh temporary one when absent. */
  root?: string
  isPackaged?: boolean
}

/**
 * The sender of requests for which a test names no frame.
 */
const PAGE: ShellFrame = { url: 'file:///app/out/renderer/index.html' }

/**
 * Only works out names under the root; none of these folders is created here.
 */
function fakePaths(root: string): ShellPaths {
  const app = path.join(root, 'app')
  const userData = path.join(root, 'data')
  return {
    userData,
    logs: path.join(userData, 'logs'),
    temp: path.join(root, 'temp'),
    home: root,
    resources: path.join(app, 'resources'),
    app,
  }
}

/** The shell without a browser, for tests of host code. Answers can be changed by assignment. */
export function createFakeShell({ root, isPackaged = false }: FakeShellOptions = {}) {
  const paths = fakePaths(root ?? mkdtempSync(path.join(tmpdir(), 'fake-shell-')))
  const appEvents = createEmitter<AppEvents>()
  const hub = createChannelHub()
  const windows: FakeWindow[] = []
  const schemes = new Map<string, (request: Request) => Response | Promise<Response>>()
  const headerRules: HeaderRules[] = []
  /** What was asked of the system, in order: name, then arguments. */
  const calls: Array<[name: string, ...args: unknown[]]> = []
  let menu: MenuItem[] | undefined
  const screenListeners: Array<() => void> = []

  // `record('quit')` gives a function that adds `['quit', ...args]` to `calls` and returns
  // undefined.
  const record =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args])
  // The call is recorded at once, before the caller awaits the answer. Each call resolves with the
  // same `answer` object, so a list that is changed stays changed.
  const recordAsync =
    <T>(name: string, answer: T) =>
    async (...args: unknown[]) => {
      calls.push([name, ...args])
      return answer
    }
  // Closed windows stay in `windows` for the test to look at; the host sees only those still open.
  const live = () => windows.filter((window) => !window.isDestroyed())
  const workArea = { x: 0, y: 0, width: 1920, height: 1080 }

  const shell: Shell = {
    isPackaged,
    paths,
    version: '1.1.1',
    appVersion: '9.9.9',
    app: {
      setName: record('setName'),
      setAboutName: record('setAboutName'),
      setDockIcon: record('setDockIcon'),
      appendSwitch: record('appendSwitch'),
      requestInstanceLock: () => true,
      whenReady: () => Promise.resolve(),
      on: appEvents.on,
      quit: record('quit'),
      exit(status) {
        // A real exit does not return. Throwing keeps the code after it from running and lets a
        // test check the status.
        throw new Error(`exit ${status}`)
      },
      relaunch: record('relaunch'),
    },
    windows: {
      create(options) {
        // Since closed windows are never taken out of the list by this code, the ids 1, 2, 3 are
        // not used twice.
        const window = createFakeWindow(windows.length + 1, options)
        windows.push(window)
        // Comes after the push, so a listener already finds the new window in `all()`.
        appEvents.emit('page-created', window.page)
        return window
      },
      all: live,
      focused: () => live().find((window) => window.isFocused()),
    },
    channels: hub.channels,
    schemes: {
      registerPrivileged: record('registerPrivileged'),
      handle: (scheme, handler) => void schemes.set(scheme, handler),
      allowScripts: record('allowScripts'),
      allowImages: record('allowImages'),
      takePagesFrom: record('takePagesFrom'),
    },
    network: { addHeaderRules: (rules) => void headerRules.push(rules) },
    dialogs: {
      open: recordAsync('openDialog', []),
      save: recordAsync('saveDialog', undefined),
      error: record('errorDialog'),
    },
    opener: {
      openExternal: recordAsync('openExternal', undefined),
      openPath: recordAsync('openPath', ''),
      showItemInFolder: record('showItemInFolder'),
    },
    clipboard: { read: async () => Buffer.alloc(0) },
    secrets: {
      isAvailable: async () => true,
      backend: async () => 'fake',
      // Reverses the bytes, so 'abc' is stored as 'cba': different from the plain text, yet
      // `decrypt` gets it back by reversing again. Working on bytes keeps characters of several
      // bytes whole.
      encrypt: async (text) => Buffer.from(text).reverse(),
      decrypt: async (data) => Buffer.from(data).reverse().toString(),
    },
    screen: {
      primaryWorkArea: () => workArea,
      workAreas: () => [workArea],
      prefersDark: () => false,
      onChanged: (listener) => void screenListeners.push(listener),
    },
    setMenu: (items) => void (menu = items),
  }

  return {
    shell,
    calls,
    windows,
    headerRules,
    // A function, because `menu` is replaced on each `setMenu`; a plain property would keep the
    // undefined of the start.
    menu: () => menu,
    /** The displays have changed; `shell.screen` answers with the new ones. */
    changeScreen: () => screenListeners.forEach((listener) => listener()),
    emit: appEvents.emit,
    /** Requests as a page does; rejects with the text that the page would get. */
    async invoke(channel: string, args: unknown[] = [], frame = PAGE): Promise<unknown> {
      // The sender is the oldest window still open, or undefined when there is none.
      const event = { frame, window: live()[0] }
      const reply = await hub.invoke(event, { kind: 'invoke', id: 0, channel, args })
      // The hub puts a handler's failure into the reply and does not reject, so it is turned back
      // into an exception here.
      if (reply.kind === 'reply' && reply.error !== undefined) throw new Error(reply.error)
      return reply.kind === 'reply' ? reply.value : undefined
    },
    send: (channel: string, args: unknown[] = [], frame = PAGE) =>
      hub.message({ frame, window: live()[0] }, channel, args),
    sendSync: (channel: string, args: unknown[] = [], frame = PAGE) =>
      hub.sync({ frame, window: live()[0] }, channel, args),
    /** Loads an address of one of the program's schemes. */
    async fetch(url: string): Promise<Response> {
      // `protocol` ends in a colon: 'app:' is cut to 'app', the form under which `handle` stored
      // it. An unknown scheme answers 404.
      const handler = schemes.get(new URL(url).protocol.slice(0, -1))
      return handler ? handler(new Request(url)) : new Response(null, { status: 404 })
    },
  }
}

export type FakeShell = ReturnType<typeof createFakeShell>
