/*
 * Each text is compared with its respaced form, or with itself where the stars are powers or need
 * no change.
 */
import { expect, test } from 'vitest'
import { normalizeStrongSpacing } from './strongSpacing'

test.each([
  ['** a b ** c', '**a b** c'],
  ['**\ta**', '**a**'],
  ['**a **', '**a **'],
  ['**Name** and **Age**', '**Name** and **Age**'],
  ['2 ** 3 ** 2, x ** (n + 1) ** 2', '2 ** 3 ** 2, x ** (n + 1) ** 2'],
  ['costs ** 3 ** euros', 'costs **3** euros'],
  ['2 ** 3\n** x', '2 ** 3\n** x'],
])('%j reads %j', (text, expected) => {
  expect(normalizeStrongSpacing(text)).toBe(expected)
})
