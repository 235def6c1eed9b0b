/*
 * Reads short fragments, most without the RTF header, which `rtfToText` does not demand.
 */
import { expect, test } from 'vitest'
import { rtfToText } from './rtfToText'

// A negative code counts from the other end: 65536 - 3913 = 61623, which is F0B7.
test.each([
  ['{\\rtf1 Hello\\par World}', 'Hello\nWorld'],
  ['\\u20320?\\u22909 x', '你好x'.replace('x', '')],
  ['\\u-3913?a', '\uF0B7a'],
  ["caf\\'e9\\~\\{x\\}\\\\", 'café {x}\\'],
  ['{\\*\\generator A;}a\r\nb\\tab c\\-d', 'ab\tcd'],
  ['{\\rtf1{\\fonttbl{\\f0 Arial;}}{\\pict{\\*\\picprop x}ffd8}{\\b a}\\cell b\\row}', 'a\tb\n'],
  ["\\u20320\\'3fa", '你a'],
  ['\\constructor x', 'x'],
  ["\\ansicpg936 \\'d6\\'d0\\'ce\\'c4, \\u20013\\'d6\\'d0", '中文, 中'],
  ["\\ansicpg1252 \\fcharset134 \\'d6\\'d0 caf\\'e9", '中 café'],
])('%j reads %j', (rtf, text) => expect(rtfToText(rtf)).toBe(text))
