// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepRecord, readRecord } from './keptRecords'

beforeEach(() => {
  // The fake clock also drives Date.now, by which records are stamped and aged.
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

const HOUR_MS = 3_600_000
const stored = () => Object.values({ ...localStorage }).join('').length

test('what is known of a workspace is kept for a day', () => {
  keepRecord('k', { size: 5 })
  vi.advanceTimersByTime(23 * HOUR_MS)
  expect(readRecord('k')).toMatchObject({ size: 5 })
  vi.advanceTimersByTime(2 * HOUR_MS)
  expect(readRecord('k')).toBeUndefined()
  // Reading an outdated record also removes it.
  expect(localStorage).toHaveLength(0)
})

test('it leaves room in page storage, however many tasks there are and however large', () => {
  for (let task = 0; task < 40; task++) {
    keepRecord(`task-${task}`, { text: 'x'.repeat(100_000) })
    // Distinct stamps make clear which records are the oldest.
    vi.advanceTimersByTime(1000)
  }
  // Ten records of 100,000 characters plus their stamps exceed the limit, so nine remain.
  expect(stored()).toBeLessThan(1_000_000)
  expect(readRecord('task-0')).toBeUndefined()
  expect(readRecord('task-39')).toBeDefined()
  // A record over the limit by itself is not written, yet making room for it removes the others.
  keepRecord('huge', { text: 'x'.repeat(2_000_000) })
  expect(readRecord('huge')).toBeUndefined()

  vi.advanceTimersByTime(25 * HOUR_MS)
  keepRecord('next day', {})
  expect(localStorage).toHaveLength(1)
})
