// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'

beforeEach(() => localStorage.clear())

/** The scopes that are on in a page that was just loaded. */
async function scopesWith(stored: string, flag = '') {
  localStorage.setItem('crvDebug', stored)
  window.__crvDebugFlags = { crvDebug: flag }
  // The scopes are read once, as the module loads. Storage and flag must be set before the import,
  // and without the reset it would return the module with the former scopes.
  vi.resetModules()
  const { isDebugEnabled } = await import('./debugLog')
  return (['artifact', 'image', 'canvas', 'widget'] as const).filter(isDebugEnabled).join(' ')
}

const ALL = 'artifact image canvas widget'

// An empty stored value lets the flag decide, but '0' is a choice of its own that names no scope,
// so it wins over 'all'.
test.each([
  [' Artifact, image,', '', 'artifact image'],
  ['TRUE', '', ALL],
  ['0', 'all', ''],
  ['', 'all', ALL],
  ['', 'canvas', 'canvas'],
])('%j stored and %j in the flags file switch on: %s', async (stored, flag, scopes) => {
  expect(await scopesWith(stored, flag)).toBe(scopes)
})

test('a payload that fails does not disturb the caller', async () => {
  await scopesWith('all')
  const { debugLog } = await import('./debugLog')
  const print = vi.spyOn(console, 'log').mockImplementation(() => {})
  debugLog('image', '[x]', () => {
    throw new Error('broken')
  })
  // The payload is built before console.log is entered, so its error leaves nothing printed.
  expect(print).not.toHaveBeenCalled()
})
