/*
 * Checks the texts on both sides of 1024 bytes, at 1024 squared and for an unknown size.
 */
import { expect, test } from 'vitest'
import { formatFileSize } from './fileSize'

test.each([
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1_048_576, '1.0 MB'],
  [undefined, ''],
])('%s bytes read %j', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text)
})
