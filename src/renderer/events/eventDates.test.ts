/*
 * Checks a range with both ends, one with only its end, and one with neither.
 */
import { expect, test } from 'vitest'
import { formatEventDateRange } from './eventDates'

/**
 * Without a zone suffix this is local noon, which fits the local getters of formatDay.
 */
const day = (date: string) => new Date(`${date}T12:00:00`).getTime() / 1000

test.each([
  [day('2024-03-01'), day('2024-03-31'), '2024.03.01-2024.03.31'],
  [0, day('2024-03-07'), '2024.03.07'],
  [Number.NaN, 0, ''],
])('from %s to %s reads "%s"', (start, end, text) => {
  expect(formatEventDateRange(start, end)).toBe(text)
})
