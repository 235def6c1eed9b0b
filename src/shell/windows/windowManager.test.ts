/*
 * Runs the window manager against a fake browser process, so no real browser starts. Each test
 * sets what the mocked `startBrowser` does, creates windows, then plays the browser's part: it
 * reports targets through the listeners the manager registered, or ends the process. The manager
 * works asynchronously, so the tests wait for a visible effect of one step before they trigger the
 * next.
 */
import { expect, it, vi } from 'vitest'
import { createChannelHub } from '../channels/channelHub'
import { startBrowser } from '../launch/browserProcess'
import { createAddresses } from '../schemes/addresses'
import { createSchemeRegistry } from '../schemes/schemeRegistry'
import { createWindowManager } from './windowManager'

// The manager calls `prepareProfile` ahead of a launch; mocked, its real body never runs for the
// made-up '/profile'.
vi.mock('../launch/profile')
// `blankPage` stays real, because the manager recognises a first window by that exact address.
vi.mock('../launch/browserProcess', async (original) => ({
  ...(await original()),
  startBrowser: vi.fn(),
}))

/** A browser that opens the first window, and ends before the next one is there. */
function fakeBrowser(firstPage: string) {
  const listeners = new Map<string, (params: object) => void>()
  const send = vi.fn(async (_method: string, _params?: object) => ({ windowId: 1, bounds: {} }))
  const session = {
    send,
    // Pages listen to it too, later than the manager.
    on: (event: string, listener: (params: object) => void) =>
      void (listeners.has(event) || listeners.set(event, listener)),
    // Commands to the browser and to its pages all land in the one `send` mock, which lets a test
    // look for `Runtime.evaluate` there.
    child: () => session,
    forget: () => {},
  }
  let exit = (_code: number) => {}
  // Works only once the manager has registered its listener, which it does right after
  // `startBrowser` returns. The call is synchronous: the window is matched to its target before
  // `attach` returns.
  const attach = (targetInfo: object) =>
    listeners.get('Target.attachedToTarget')!({
      sessionId: 's',
      targetInfo: { type: 'page', ...targetInfo },
    })
  return {
    send,
    attach,
    connection: { browser: session },
    started: Promise.resolve(true),
    userAgent: () => '',
    exited: new Promise<number>((resolve) => (exit = resolve)),
    openAppWindow: vi.fn(async () => {}),
    close: async () => {},
    exit: (code: number) => exit(code),
    showFirst: () => attach({ targetId: 'first', url: firstPage }),
  }
}

const createManager = (events: Partial<Parameters<typeof createWindowManager>[2]> = {}) => {
  const addresses = createAddresses('/app')
  return createWindowManager(
    { profile: '/profile', harness: { headless: false }, switches: new Map() },
    {
      addresses,
      schemes: createSchemeRegistry('/app', addresses),
      hub: createChannelHub(),
      headerRules: [],
      acceptsCertificate: () => false,
    },
    {
      pageCreated: () => {},
      allClosed: () => {},
      browserGone: () => {},
      failed: () => {},
      asked: () => {},
      workArea: () => undefined,
      ...events,
    },
  )
}

it('opens a window that was on its way when the browser went with the last one', async () => {
  const browsers: Array<ReturnType<typeof fakeBrowser>> = []
  vi.mocked(startBrowser).mockImplementation((_options, firstPage) => {
    const browser = fakeBrowser(firstPage)
    browsers.push(browser)
    return browser as unknown as ReturnType<typeof startBrowser>
  })
  const manager = createManager()
  manager.create({ title: 'Splash', width: 800, height: 500 }).show()
  const main = manager.create({ title: 'Main', width: 1200, height: 800 })
  await vi.waitUntil(() => browsers.length === 1)
  browsers[0]!.showFirst()
  main.show()
  // Here `send` answers without reporting a new target, so Main stays in the queue and the manager
  // falls back to `openAppWindow`, which reports none either.
  await vi.waitUntil(() => browsers[0]!.openAppWindow.mock.calls.length === 1)

  // Code 0 makes the manager open the queued windows again; with another code they would be lost.
  browsers[0]!.exit(0)
  await vi.waitUntil(() => browsers.length === 2)
  expect(vi.mocked(startBrowser).mock.lastCall![1]).toContain('Main')
  expect(main.isDestroyed()).toBe(false)
})

it('takes what the splash opens for the next window, without another launch', async () => {
  let browser: ReturnType<typeof fakeBrowser> | undefined
  vi.mocked(startBrowser).mockImplementation((_options, firstPage) => {
    browser = fakeBrowser(firstPage)
    return browser as unknown as ReturnType<typeof startBrowser>
  })
  const manager = createManager()
  manager.create({ title: 'Splash', width: 800, height: 500 }).show()
  const main = manager.create({ title: 'Main', width: 1200, height: 800 })
  const { send, attach, showFirst, openAppWindow } = await vi.waitUntil(() => browser)
  showFirst()
  // Reports the new target before the reply arrives. It is matched by its opener, so Main has left
  // the queue when the manager checks whether `openAppWindow` is still needed.
  send.mockImplementation(async (method) => {
    if (method === 'Runtime.evaluate') attach({ targetId: 'next', openerId: 'first', url: '' })
    return { windowId: 2, bounds: {} }
  })
  main.show()
  await vi.waitUntil(() => send.mock.calls.some(([method]) => method === 'Runtime.evaluate'))
  main.focus()
  expect(send).toHaveBeenLastCalledWith('Target.activateTarget', { targetId: 'next' })
  expect(openAppWindow).not.toHaveBeenCalled()
})

it('gives up also the windows that were not shown yet when no browser can start', async () => {
  // A throw leaves the manager's retry loop at once, while a browser that merely ends early would
  // be tried 20 times with 250 ms pauses, about 5 seconds.
  vi.mocked(startBrowser).mockImplementation(() => {
    throw new Error('no display')
  })
  const [failed, allClosed] = [vi.fn(), vi.fn()]
  const manager = createManager({ failed, allClosed })
  manager.create({ title: 'Splash', width: 800, height: 500 }).show()
  manager.create({ title: 'Main', width: 1200, height: 800 })
  await vi.waitUntil(() => failed.mock.calls.length > 0)
  expect(allClosed).toHaveBeenCalledOnce()
  expect(failed).toHaveBeenCalledOnce()
})
