/*
 * Pulls one rectangle by different corners, within the limits and far beyond them, and once with a
 * least height above the most.
 */
import { expect, test } from 'vitest'
import { dragCorner } from './dragCorner'
import type { Corner, Range } from './dragCorner'

const start = { x: 100, y: 50, width: 200, height: 80 }

// In the third row width stops at 120 and height at 60, so x is 100 + 200 - 120 = 180 and y is 50
// + 80 - 60 = 70.
test.each<[Corner, { x: number; y: number }, Range, object]>([
  ['br', { x: 30, y: 20 }, [60, 2000], { x: 100, y: 50, width: 230, height: 100 }],
  ['tl', { x: 30, y: -20 }, [60, 2000], { x: 130, y: 30, width: 170, height: 100 }],
  ['tl', { x: 999, y: 999 }, [60, 2000], { x: 180, y: 70, width: 120, height: 60 }],
  ['bl', { x: -999, y: 0 }, [60, 2000], { x: -300, y: 50, width: 600, height: 80 }],
  ['br', { x: 0, y: 0 }, [2600, 2000], { x: 100, y: 50, width: 200, height: 2000 }],
])('%s pulled by %o leaves the opposite corner in place', (corner, pull, height, expected) => {
  expect(dragCorner(corner, start, pull, { width: [120, 600], height })).toEqual(expected)
})
