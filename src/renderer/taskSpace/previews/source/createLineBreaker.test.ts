/*
 * Feeds each case's parts to one breaker, since a line end may be split between two parts.
 */
import { expect, test } from 'vitest'
import { createLineBreaker } from './createLineBreaker'

test.each([
  [['a\rb', '\rc'], 'a\nb\nc'],
  [['a\r', '\nb\r\n', '\r'], 'a\r\nb\r\n\r'],
  [['a', '\rb'], 'a\nb'],
  [['a\nb\rc'], 'a\nb\rc'],
])('%j reads %j', (parts, text) => {
  expect(parts.map(createLineBreaker()).join('')).toBe(text)
})
