// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { listingBefore } from './listingBefore'

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

const HOUR_MS = 3_600_000
const keep = (taskId: string, count: number) =>
  listingBefore.keep(taskId, 'Draw', {
    files: Array.from({ length: count }, (_, index) => ({
      path: `component-${index}.ts`,
      size: 1,
    })),
  })
const count = (taskId: string, message = 'Draw') =>
  listingBefore.read(taskId, message, true)?.before.files.length

test('the files from before a turn are kept for a day, for that turn alone', () => {
  keep('k', 1)
  vi.advanceTimersByTime(23 * HOUR_MS)
  expect([count('k'), count('k', 'Draw again')]).toEqual([1, undefined])
  vi.advanceTimersByTime(2 * HOUR_MS)
  expect(count('k')).toBeUndefined()
})

test('they leave room in page storage, however many tasks there are and however large', () => {
  for (let task = 0; task < 40; task++) {
    keep(`task-${task}`, 3000)
    vi.advanceTimersByTime(1000)
  }
  expect(Object.values({ ...localStorage }).join('').length).toBeLessThan(1_000_000)
  expect([count('task-0'), count('task-39')]).toEqual([undefined, 3000])
  keep('huge', 100_000)
  expect([count('huge'), count('task-39')]).toEqual([undefined, 3000])
  vi.advanceTimersByTime(25 * HOUR_MS)
  keep('next day', 1)
  expect(localStorage).toHaveLength(1)
})
