/*
 * Compares the layout with that of JSON.stringify, then covers what a parse and rewrite would
 * spoil.
 */
import { expect, test } from 'vitest'
import { indentJson } from './indentJson'

test('lays data out as a serialiser would', () => {
  // The key "c:,{" and the escaped quote show that marks within strings cause no breaks.
  const values = [
    { a: [1, { b: null }, []], 'c:,{': 'x\\"y', d: {}, e: [[], {}] },
    [],
    ['é', true, -1.5e-7],
    'text',
    7,
  ]
  for (const value of values)
    expect(indentJson(JSON.stringify(value))).toBe(JSON.stringify(value, null, 2))
})

test('keeps the digits of long numbers, and leaves alone what is no JSON', () => {
  // Parsing into numbers would round the long id and shorten 1.10 to 1.1.
  expect(indentJson('{"id":12345678901234567890,"n":1.10}')).toBe(
    '{\n  "id": 12345678901234567890,\n  "n": 1.10\n}',
  )
  expect(indentJson('{"a":1,}')).toBe('{"a":1,}')
  expect(indentJson('['.repeat(50_000) + ']'.repeat(50_000))).toContain('[]')
})
