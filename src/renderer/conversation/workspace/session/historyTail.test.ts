/*
 * Measures on a fake clock when a replayed turn that is still streaming gets ended. The tail looks
 * every 3 seconds and compares the turn's idle time with a limit, which is longer once the agent
 * was heard of.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { aTurn } from '../testing/turns'
import { createHistoryTail } from './historyTail'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

/** After how many seconds a replayed turn is ended that was still running. */
function endsAfter(
  isAgentHeard: boolean,
  { isHistory = true, isPrompting = false, isClockSetBack = false } = {},
): number | undefined {
  const turn = aTurn({ status: 'streaming', isHistory, lastContentActivityAt: Date.now() })
  let endedAt: number | undefined
  const endTurn = () => {
    turn.status = 'completed'
    endedAt = Date.now()
  }
  const tail = createHistoryTail({ turns: [turn], endTurn }, ref(isPrompting))
  if (isAgentHeard) tail.noteAgentHeard()
  tail.watch()
  // The idle time becomes about minus an hour; its absolute value exceeds the limit, so the first
  // check still ends the turn.
  if (isClockSetBack) vi.setSystemTime(-3_600_000)
  vi.advanceTimersByTime(90_000)
  return endedAt && endedAt / 1000
}

test('a past that breaks off is ended soon, unless its agent was heard of', () => {
  expect(endsAfter(false)).toBe(3)
  // The run before left the clock at 90 seconds, and the end is read as absolute time.
  vi.setSystemTime(0)
  expect(endsAfter(true)).toBe(60)
  vi.setSystemTime(0)
  expect(endsAfter(false, { isHistory: false })).toBeUndefined()
  expect(endsAfter(true, { isPrompting: true })).toBeUndefined()
  vi.setSystemTime(0)
  expect(endsAfter(false, { isClockSetBack: true })).toBe(3 - 3600)
})
