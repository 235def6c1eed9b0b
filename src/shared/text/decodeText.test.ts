/*
 * Writes one short text in several encodings and expects `decodeText` to find each by itself, then
 * does the same for a text in parts.
 */
import { expect, test } from 'vitest'
import { createTextDecoder, decodeText } from './decodeText'

const TEXT = '课程 Colour\n'
/**
 * `TEXT` in GBK: bfce and b3cc are the two Chinese characters, the rest is ASCII.
 */
const GBK = Buffer.from('bfceb3cc20436f6c6f75720a', 'hex')

test.each<[string, Buffer, string]>([
  ['UTF-8', Buffer.from(TEXT), TEXT],
  ['UTF-8 with a mark', Buffer.from(`\uFEFF${TEXT}`), TEXT],
  ['GBK', GBK, TEXT],
  ['UTF-16 with a mark', Buffer.from(`\uFEFF${TEXT}`, 'utf16le'), TEXT],
  ['UTF-16 without one', Buffer.from(TEXT, 'utf16le'), TEXT],
  ['the other order of UTF-16', Buffer.from(`\uFEFF${TEXT}`, 'utf16le').swap16(), TEXT],
  [
    'a damaged place',
    Buffer.concat([Buffer.from(TEXT.repeat(9)), Buffer.from([0xff])]),
    TEXT.repeat(9) + '\ufffd',
  ],
  ['Western Windows', Buffer.from('Café, Größe\n', 'latin1'), 'Café, Größe\n'],
  ['a log after a power cut', Buffer.from(`${TEXT}${'\0'.repeat(50)}`), TEXT + '\0'.repeat(50)],
  ['nothing', Buffer.alloc(0), ''],
])('%s', (_, bytes, text) => expect(decodeText(bytes)).toBe(text))

test('a text that comes in parts, cut within a character and plain at first', () => {
  const decode = createTextDecoder()
  // The plain first part settles no encoding. The second ends with b3, half a character, which the
  // decoder must hold until cc arrives.
  const parts = [Buffer.from('name\n'), GBK.subarray(0, 3), GBK.subarray(3)]
  expect(parts.map(decode).join('')).toBe(`name\n${TEXT}`)
})
