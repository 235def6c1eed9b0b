/*
 * Checks the counts of added and removed lines, for small edits and for one beyond
 * MAX_COMPARISONS.
 */
import { expect, test } from 'vitest'
import { computeEditStats, diffLineStats } from './lineStats'

test.each([
  [undefined, 'a\nb\n', 2, 0],
  ['a\nb\nc', 'a\nc', 0, 1],
  ['a\nb\nc\nd', 'a\nc\nb\nd', 1, 1],
  ['a\na\na', 'a\na', 0, 1],
  ['', '\n', 1, 0],
])('%j to %j adds %i and removes %i', (oldText, newText, addedLines, removedLines) => {
  expect(computeEditStats([{ oldText, newText }])).toEqual({ addedLines, removedLines })
})

test('a huge change is still counted', () => {
  const lines = (prefix: string) => Array.from({ length: 100_000 }, (_, i) => `${prefix}${i}`)
  // Without the equal ends, 100,001 lines remain on each side, too many to compare in order;
  // 'moved' is the one in common.
  const older = ['same', ...lines('a'), 'moved', 'same']
  const newer = ['same', 'moved', ...lines('b'), 'same']
  expect(diffLineStats(older, newer)).toEqual({ added: 100_000, removed: 100_000 })
})
