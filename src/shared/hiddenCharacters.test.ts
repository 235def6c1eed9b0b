/*
 * Checks that hidden characters are either spelled out or dropped, and that ordinary text with
 * emojis and several scripts passes unchanged.
 */
import { expect, test } from 'vitest'
import { showHidden, withoutHidden } from './hiddenCharacters'

test.each([
  [
    'ls \u2067\u2066 ; touch X #\u2069\u2066 # only lists;\u2069\u2069',
    'ls [U+2067][U+2066] ; touch X #[U+2069][U+2066] # only lists;[U+2069][U+2069]',
  ],
  ['invoice\u202Efdp.exe', 'invoice[U+202E]fdp.exe'],
  ['rm\u200B a\r\x1b[8m\u{E0041}', 'rm[U+200B] a[U+000D][U+001B][8m[U+E0041]'],
  ['a\u200Db', 'a[U+200D]b'],
])('%j reads as what it is', (text, shown) => {
  expect(showHidden(text)).toBe(shown)
  // Taking the marks out of the shown text must leave what withoutHidden gives, so one expected
  // value serves both.
  expect(withoutHidden(text)).toBe(shown.replace(/\[U\+\w+\]/g, ''))
})

test('honest texts stay as they are', () => {
  const text = 'cd 设计\n\tcp "👩🏽‍💻 ❤️‍🔥.png" שלום مرحبا é'
  expect([showHidden(text), withoutHidden(text)]).toEqual([text, text])
})
