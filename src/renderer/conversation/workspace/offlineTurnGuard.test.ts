// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createOfflineTurnGuard, OFFLINE_TURN_GRACE_MS } from './offlineTurnGuard'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const GRACE = OFFLINE_TURN_GRACE_MS
const go = (state: 'offline' | 'online') => window.dispatchEvent(new Event(state))

/** A guard over a machine without a network, and how often it struck. */
function guarded(shouldFail?: () => boolean) {
  const onOfflineAbort = vi.fn()
  const guard = createOfflineTurnGuard({ isOffline: () => true, shouldFail, onOfflineAbort })
  return { ...guard, onOfflineAbort }
}

test('a turn fails once after a long outage, and not after a short one', async () => {
  const { failure, onOfflineAbort } = guarded()
  vi.advanceTimersByTime(GRACE)
  go('offline')
  vi.advanceTimersByTime(GRACE - 1)
  go('online')
  vi.advanceTimersByTime(GRACE)
  expect(onOfflineAbort).not.toHaveBeenCalled()
  for (let count = 0; count < 2; count++) {
    go('offline')
    vi.advanceTimersByTime(GRACE)
  }
  await expect(failure).rejects.toThrow('网络已断开')
  expect(onOfflineAbort).toHaveBeenCalledOnce()
})

test('an outage after the turn harms nothing, and the next one counts again', () => {
  let isRunning = false
  const { onOfflineAbort, stop } = guarded(() => isRunning)
  go('offline')
  vi.advanceTimersByTime(GRACE)
  isRunning = true
  expect(onOfflineAbort).not.toHaveBeenCalled()
  go('offline')
  stop()
  vi.advanceTimersByTime(GRACE)
  expect(onOfflineAbort).not.toHaveBeenCalled()
})

test('a machine that wakes up has time to find its network again', async () => {
  const { failure, onOfflineAbort } = guarded()
  go('offline')
  vi.setSystemTime(Date.now() + 3_600_000)
  vi.advanceTimersByTime(GRACE * 2 - 1)
  expect(onOfflineAbort).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  await expect(failure).rejects.toThrow('网络已断开')
})
