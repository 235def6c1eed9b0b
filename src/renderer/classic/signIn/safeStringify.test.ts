/*
 * Checks that secrets in log text are masked and that long or circular values still give a bounded
 * line.
 */
import { expect, test } from 'vitest'
import { safeStringify } from './safeStringify'

test('secrets are masked at any depth, short results stay readable', () => {
  // Twenty characters, above the limits of 12 for a token and 8 for a state, so four stay at both
  // ends.
  const token = 'abcd567890123456wxyz'
  const value = {
    data: { Token: token, authorization: 'short', code: 'ok' },
    code: 0,
    state: token,
  }
  expect(JSON.parse(safeStringify(value))).toEqual({
    data: { Token: 'abcd****wxyz', authorization: '****', code: 'ok' },
    code: 0,
    state: 'abcd****wxyz',
  })
})

test('long and circular values still give a line', () => {
  // JSON adds two quotes, so 2002 characters are cut to 1000 before the suffix.
  expect(safeStringify('x'.repeat(2000))).toHaveLength(1000 + '...(truncated)'.length)
  const circular: Record<string, unknown> = {}
  circular.self = circular
  expect(safeStringify(circular)).toBe('[stringify error]')
})
