/*
 * Checks that idleness is counted in timer ticks, not in clock time.
 */
import { expect, test, vi } from 'vitest'
import { watchIdle } from './idleWatch'

const MINUTE = 60_000

test('a machine that wakes up does not take its sleep for the silence of the agent', () => {
  vi.useFakeTimers()
  const onIdle = vi.fn()
  watchIdle(5 * MINUTE, { isExcused: () => false, onIdle })
  vi.setSystemTime(Date.now() + 60 * MINUTE)
  // Five minutes make looks ten seconds apart; the jump of an hour adds just one.
  vi.advanceTimersToNextTimer()
  expect(onIdle).not.toHaveBeenCalled()
  vi.advanceTimersByTime(6 * MINUTE)
  expect(onIdle).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
