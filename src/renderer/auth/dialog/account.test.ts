/*
 * Checks that phone numbers and codes pasted in many spellings, or typed key by key, come down to
 * the same plain digits.
 */
import { expect, test } from 'vitest'
import { cleanCode, cleanPhone } from './account'

test.each([
  '13800000001',
  '138 0000 0001',
  '138-0000-0001',
  '+8613800000001',
  '+86 138 0000 0001',
  '0086 13800000001',
  '8613800000001',
  '１３８０００００００１',
])('%s is the number that was meant', (pasted) => {
  expect(cleanPhone(pasted)).toBe('13800000001')
})

test('typed digit by digit, it is the same number', () => {
  // Feeds the cleaned text back in with each key, as an input field would: 86 vanishes once a 1
  // follows it, and a twelfth digit is cut off.
  const type = (typed: string) => [...typed].reduce((text, key) => cleanPhone(text + key), '')
  expect(['+86 13800000001', '138000000019'].map(type)).toEqual(['13800000001', '13800000001'])
})

test.each([' 123456', '123 456', '123456\n'])('%j is a code of six digits', (pasted) => {
  expect(cleanCode(pasted)).toBe('123456')
})
