// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { turnBeginnings } from './turnBeginnings'

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

const HOUR_MS = 3_600_000

function keep(taskId: string, count: number): number {
  const at = Date.now()
  const files = Array.from({ length: count }, (_, index) => ({
    path: `component-${index}.ts`,
    size: 1,
  }))
  turnBeginnings.keep(taskId, { at, message: 'Draw' })
  turnBeginnings.addFiles(taskId, at, files)
  return at
}
const counts = (taskId: string) => turnBeginnings.of(taskId).map(({ files }) => files?.length)

test('the files from before each turn are kept for a day, or until those of the turn are found', () => {
  const first = keep('k', 1)
  vi.advanceTimersByTime(23 * HOUR_MS)
  keep('k', 2)
  keep('k 1', 3)
  expect(counts('k')).toEqual([2, 1])
  vi.advanceTimersByTime(2 * HOUR_MS)
  expect(counts('k')).toEqual([2])
  turnBeginnings.forget('k', first)
  turnBeginnings.addFiles('k', first, [])
  expect(counts('k')).toEqual([2])
})

test('they leave room in page storage, however many tasks there are and however large', () => {
  for (let task = 0; task < 40; task++) {
    keep(`task-${task}`, 3000)
    vi.advanceTimersByTime(1000)
  }
  expect(Object.values({ ...localStorage }).join('').length).toBeLessThan(1_000_000)
  expect([counts('task-0'), counts('task-39')]).toEqual([[], [3000]])
  keep('huge', 100_000)
  expect([counts('huge'), counts('task-39')]).toEqual([[undefined], [3000]])
  vi.advanceTimersByTime(25 * HOUR_MS)
  keep('next day', 1)
  expect(localStorage).toHaveLength(1)
})
