/*
 * Runs `watchTurn` on fake timers with a real activity record, to check that silence is counted in
 * ticks and not read off the clock.
 */
import { expect, test, vi } from 'vitest'
import { createTurnActivity } from './turnActivity'
import { watchTurn } from './watchTurn'

const MINUTE = 60_000

test('a silent turn is given up after ten minutes, in which the machine must have been awake', () => {
  vi.useFakeTimers()
  const { note, wasAlive } = createTurnActivity()
  const giveUp = vi.fn()
  note('s')
  watchTurn({ ended: new Promise(() => {}), wasAlive: () => wasAlive('s'), giveUp })
  // Moves the clock an hour on without firing a timer, as when the machine sleeps.
  vi.setSystemTime(Date.now() + 60 * MINUTE)
  vi.advanceTimersByTime(9 * MINUTE)
  note('s')
  vi.advanceTimersByTime(10 * MINUTE)
  expect(giveUp).not.toHaveBeenCalled()
  // The first tick after the second note set the count back to 0, so ten minutes held 599 silent
  // seconds; this one makes 600.
  vi.advanceTimersByTime(1_000)
  expect(giveUp).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
