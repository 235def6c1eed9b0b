import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { SPLASH_CHANNELS } from '../../shared/splash'
import { startInFreshHome } from '../../shell/fakeHome'

vi.mock('./programFile', () => ({ programFile: () => import.meta.filename }))
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

async function start() {
  const { fake } = await startInFreshHome()
  const splash = (await import('./splashWindow')).createSplashWindow()
  return { fake, splash }
}

async function show({ fake, splash }: Awaited<ReturnType<typeof start>>) {
  const shown = splash.show()
  await vi.advanceTimersByTimeAsync(50)
  expect(await shown).toBe(true)
  return fake.windows[0]!
}

it('waits until the user sees it, also when it could close already', async () => {
  const started = await start()
  const window = await show(started)
  started.splash.close()
  vi.advanceTimersByTime(2_000)
  window.emit('painted')
  vi.advanceTimersByTime(1_199)
  expect(window.isDestroyed()).toBe(false)
  vi.advanceTimersByTime(1)
  expect(window.isDestroyed()).toBe(true)
})

it.each([
  [300, 900],
  [5_000, 0],
])('stays for its shortest time: seen for %i ms, it closes after %i more', async (up, rest) => {
  const started = await start()
  const window = await show(started)
  vi.advanceTimersByTime(2_000)
  window.emit('painted')
  vi.advanceTimersByTime(up)
  // As when the machine learns the right time early in its start.
  vi.setSystemTime(0)
  started.splash.close()
  expect(window.isDestroyed()).toBe(rest === 0)
  vi.advanceTimersByTime(rest)
  expect(window.isDestroyed()).toBe(true)
})

it('is not shown any more when it was closed while it loaded', async () => {
  const { splash } = await start()
  const shown = splash.show()
  splash.close()
  await vi.advanceTimersByTimeAsync(50)
  expect(await shown).toBe(false)
})

it('tells a page that comes late all that it has missed', async () => {
  const started = await start()
  const { fake, splash } = started
  splash.update({ caption: 'unpacking', percent: 40 })
  const window = await show(started)
  splash.update({ phase: 'failed', percent: undefined })
  const merged = { phase: 'failed', caption: 'unpacking' }
  expect(await fake.invoke(SPLASH_CHANNELS.lastUpdate)).toEqual(merged)
  expect(window.page.sent.at(-1)).toEqual([SPLASH_CHANNELS.update, merged])
})
