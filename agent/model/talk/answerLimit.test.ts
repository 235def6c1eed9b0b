import { expect, test } from 'vitest'
import { capacityOf } from './capacity'

const image = { type: 'image' as const, image: 'x'.repeat(1_000_000) }

test.each([
  [50_000, undefined, 'x'.repeat(1_000_000), 50],
  [50_000, 100_000, 'x'.repeat(30_000), 50],
  [50_000, 100_000, '海'.repeat(80_000), 18],
  [50_000, 100_000, 'x'.repeat(1_000_000), 4],
  [2000, 100_000, 'x'.repeat(1_000_000), 2],
])('an answer of %s tokens has to fit into %s', (maxTokens, contextWindow, text, thousands) => {
  const capacity = capacityOf({ url: '', key: '', model: 'm', maxTokens, contextWindow })
  const content = [{ type: 'text' as const, text }, image]
  const limit = capacity.answerTo({ system: '', tools: [], messages: [{ role: 'user', content }] })
  expect(Math.round(limit! / 1000)).toBe(thousands)
})
