/*
 * Pins how the context ring is filled and labelled for a model and a usage, and how a credit text
 * is shortened.
 */
import { expect, test } from 'vitest'
import { describeUsage, formatCredits } from './modelUsage'

const groups = [
  {
    group: '',
    items: [
      { id: 'large', label: 'Large', maxAllowedSize: 256_000 },
      { id: 'unknown', label: 'Unknown' },
    ],
  },
]
const usage = { used: 64_000, size: 128_000, inputTokens: 0, outputTokens: 0 }

// "unknown" has no limit of its own, so the usage's 128,000 counts and 64,000 is 50%; "large"
// brings 256,000, which makes 25%. 200,000 of 128,000 stops at 100%, while the label keeps the
// real numbers.
test.each([
  ['unknown', usage, 50, '50.0% · 64.0K / 128.0K 上下文已使用'],
  ['large', usage, 25, '25.0% · 64.0K / 256.0K 上下文已使用'],
  ['unknown', { ...usage, used: 200_000 }, 100, '100.0% · 200.0K / 128.0K 上下文已使用'],
  ['large', null, 0, '0% 上下文已使用'],
])('model %s and usage %o fill %i %% of the ring', (model, used, percentage, title) =>
  expect(describeUsage(groups, model, used)).toEqual({ percentage, title }),
)

test.each([
  ['costs 2.5 times as much', '2.5x'],
  ['free', 'free'],
])('"%s" is short for %s', (credits, short) => expect(formatCredits(credits)).toBe(short))
