import { expect, it } from 'vitest'
import { capExtSize, pruneEmpty } from './extraFields'

it('sends every value as text and drops the empty ones', () => {
  const fields = { a: 0, b: false, c: '', d: null, e: undefined, f: 'x' }
  expect(pruneEmpty(fields)).toEqual({ a: '0', b: 'false', f: 'x' })
})

it('cuts the longest fields until the event fits, and names them', () => {
  const capped = capExtSize({ note: 'n'.repeat(30), long: 'x'.repeat(2500), more: 'y'.repeat(500) })
  const cut = Object.keys(capped).filter((key) => capped[key]!.endsWith('…[truncated]'))
  expect(cut[0]).toBe('long')
  expect(capped._truncated_fields).toBe(cut.join(','))
  expect(capped.note).toHaveLength(30)
  const size = Object.entries(capped).flat().join('').length
  expect(size).toBeGreaterThan(1900)
  expect(size).toBeLessThanOrEqual(2048)
})
