/*
 * Checks the borders between the units, a missing time and one in the future.
 */
import { expect, test } from 'vitest'
import { formatRelativeTime } from './formatRelativeTime'

const NOW = new Date(2026, 2, 15, 12).getTime()
/**
 * Shows the number and the key's last part, so the expectations need no real translations.
 */
const t = (key: string, { n }: { n: number }) => `${n} ${key.split('.').at(-1)}`

test.each([
  [undefined, ''],
  [NOW + 5000, '0 justNow'],
  [NOW - 59_999, '0 justNow'],
  [NOW - 60_000, '1 minutesAgo'],
  [NOW - 61 * 60_000, '1 hoursAgo'],
  [NOW - (7 * 24 - 1) * 3_600_000, '6 daysAgo'],
  [new Date(2026, 2, 5).getTime(), '3/5'],
])('%s reads %j', (time, text) => {
  expect(formatRelativeTime(t, time, NOW)).toBe(text)
})
