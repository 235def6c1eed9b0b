import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createFakeWindow } from '../../shell/fakeWindow'
import { createWindowStartupGate } from './windowGate'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const never = new Promise<void>(() => {})
const servicesReady = Promise.resolve()
const hidden = () => createFakeWindow(1, { title: '', width: 1, height: 1, show: false })

it('shows the window once its page is ready and the warm-up has ended, however it ended', async () => {
  const window = hidden()
  let fail = (_error: Error) => {}
  const runtimeReady = new Promise<void>((_, reject) => (fail = reject))
  const gate = createWindowStartupGate({ window, servicesReady, runtimeReady, isMaximized: true })
  gate.markRendererReady()
  gate.markRendererReady()
  await vi.advanceTimersByTimeAsync(299_000)
  expect(window.actions).toEqual([])
  fail(new Error('no runtime'))
  await gate.ready
  expect(window.actions).toEqual(['maximize', 'show'])
})

it('waits for an endless warm-up only so long, but always for the services', async () => {
  const times = { runtimeReady: never, runtimeReadyTimeoutMs: 10_000 }
  const [window, unanswered] = [hidden(), hidden()]
  createWindowStartupGate({ window, servicesReady, ...times }).markRendererReady()
  createWindowStartupGate({
    window: unanswered,
    servicesReady: never,
    ...times,
  }).markRendererReady()
  await vi.advanceTimersByTimeAsync(9_999)
  expect(window.isVisible()).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect([window.isVisible(), unanswered.isVisible()]).toEqual([true, false])
})

it('opens for a window that was closed early, and shows nothing', async () => {
  const window = hidden()
  const gate = createWindowStartupGate({ window, servicesReady, runtimeReady: Promise.resolve() })
  window.close()
  gate.markRendererReady()
  await gate.focusWhenReady()
  expect(window.actions).toEqual([])
})
