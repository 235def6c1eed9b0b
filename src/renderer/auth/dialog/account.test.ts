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

test('what is typed stays, up to the length of a number', () => {
  expect(['8', '86', '138000000019'].map(cleanPhone)).toEqual(['8', '86', '13800000001'])
})

test.each([' 123456', '123 456', '123456\n'])('%j is a code of six digits', (pasted) => {
  expect(cleanCode(pasted)).toBe('123456')
})
