/*
 * Checks that base and path join with one slash, `/zobrin` stands once, and a full address ignores
 * the base.
 */
import { expect, test } from 'vitest'
import { backendUrl } from './backendUrl'

test.each([
  ['http://a/zobrin/', '/zobrin/x', 'http://a/zobrin/x'],
  ['http://a/zobrin', '/token/x', 'http://a/zobrin/token/x'],
  ['http://a', 'x', 'http://a/x'],
  ['http://a/zobrin', 'HTTPS://b/x', 'HTTPS://b/x'],
])('%s and %s make one address', (base, path, address) => {
  expect(backendUrl(base, path)).toBe(address)
})
