/*
 * Checks how versions are compared and skipped, and how a file name is taken from an address.
 */
import { expect, test } from 'vitest'
import { compareVersion, deriveFilename, isDismissedVersion } from './versions'

// Missing parts count as 0, and of "3-beta" only the leading 3 is read.
test.each([
  ['1.10.0', '1.9.9', 1],
  ['1.2', '1.2.0', 0],
  ['2.3-beta', '2.3', 0],
  ['1.0', '1.0.1', -1],
])('%s against %s', (first, second, sign) => {
  expect(Math.sign(compareVersion(first, second))).toBe(sign)
})

test('a skipped version silences itself and older ones', () => {
  const skipped = ['2.0.5', '2.1.0', '2.2.0'].map((latest) => isDismissedVersion(latest, '2.1.0'))
  expect(skipped).toEqual([true, true, false])
})

// An address ending in a slash has an empty last segment, so the fallback name applies.
test.each([
  ['https://files.test/a/Setup-2.exe?sign=1', 'Setup-2.exe'],
  ['https://files.test/a/', 'Corvale-2.0.dmg'],
  ['nowhere', 'Corvale-2.0.dmg'],
])('%s is saved as %s', (url, name) => {
  expect(deriveFilename(url, '2.0')).toBe(name)
})
