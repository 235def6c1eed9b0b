/*
 * Pins what is masked and where text is cut; twelve digits stay, because the pattern takes exactly
 * eleven standing alone.
 */
import { expect, test } from 'vitest'
import { sanitizeUserInputForLog } from './sanitizeUserInputForLog'

test.each([
  ['call 13800000001!', 'call ***!'],
  ['order 138000000012', 'order 138000000012'],
  ['id 11010519491231002x', 'id ***'],
  [undefined, ''],
  ['长'.repeat(250), `${'长'.repeat(200)}...`],
])('%j is reported as %j', (text, expected) => {
  expect(sanitizeUserInputForLog(text)).toBe(expected)
})
