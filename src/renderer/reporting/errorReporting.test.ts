// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { classifyWindowError } from './classifyWindowError'
import { installGlobalErrorReporting } from './installGlobalErrorReporting'
import { normalizeErrorKey } from './normalizeErrorKey'
import { createReportThrottle } from './reportThrottle'

// The patterns cover the whole message: an "Uncaught" prefix, letter case and outer spaces don't
// matter, but the added "in Panel" makes it a normal error.
test.each([
  ['ResizeObserver loop limit exceeded', 'benign'],
  [' Uncaught resizeobserver loop completed with undelivered notifications. ', 'benign'],
  ['ResizeObserver loop limit exceeded in Panel', 'normal'],
  ['', 'normal'],
])('%j is %s', (message, kind) => {
  expect(classifyWindowError(message)).toBe(kind)
})

// In the last row a1b2c mixes letters and digits over five characters and becomes <id>, while ab12
// is too short. The number 12345 has at least three digits and becomes <n>, while 12 stays.
test.each([
  ['  ', '<empty>'],
  ['GET https://a.b/c?q=1#x failed', 'GET https://a.b/c failed'],
  ['task 1f0e8c2a-1234-4abc-9def-0123456789ab #top is gone', 'task <id> is gone'],
  ['token 0123456789abcdef0123456789ABCDEF', 'token <id>'],
  ['chunk a1b2c of ab12 took 12345 ms, 12 left', 'chunk <id> of ab12 took <n> ms, 12 left'],
])('%j counts as %j', (message, key) => {
  expect(normalizeErrorKey(message)).toBe(key)
})

test('each error is reported three times a minute', () => {
  let time = 0
  const allow = createReportThrottle({ now: () => time })
  const ask = (key: string, times: number) => Array.from({ length: times }, () => allow(key))
  expect(ask('a', 4)).toEqual([true, true, true, false])
  // A window ends exactly 60,000 ms after its first report, so this call opens a new one.
  time = 60_000
  expect(allow('a')).toBe(true)
  // Uses up the new window, so that the last expectation can hold only if the key was forgotten.
  ask('a', 2)
  // With "a" and "other 0" to "other 198" the map holds 200 keys. "other 199" finds it full and
  // clears it, "a" included.
  for (let key = 0; key < 200; key++) allow(`other ${key}`)
  expect(allow('a')).toBe(true)
})

const reportError = vi.fn(async (_report: Record<string, unknown>) => {})
beforeEach(() => {
  reportError.mockClear()
  Object.assign(window, { api: { sandbox: { reportError } } })
})

test('reports what goes wrong on the page, each kind as itself', async () => {
  installGlobalErrorReporting()
  const image = document.createElement('img')
  image.src = 'https://a.b/missing.png'
  document.body.append(image)
  // This event doesn't bubble, so the window hears it only by capturing. Failed resources aren't
  // throttled either, so all five are reported.
  for (let time = 0; time < 5; time++) image.dispatchEvent(new Event('error'))
  const fail = (message: string) => window.dispatchEvent(new ErrorEvent('error', { message }))
  for (let time = 0; time < 5; time++) fail('broken')
  for (let time = 0; time < 2; time++) fail('ResizeObserver loop limit exceeded')
  const rejection = Object.assign(new Event('unhandledrejection'), { reason: 'no reason' })
  window.dispatchEvent(rejection)

  // Five resource errors, three of the five equal window errors, one of the two benign ones and
  // one rejection make ten.
  await vi.waitFor(() => expect(reportError).toHaveBeenCalledTimes(10))
  const categories = reportError.mock.calls.map(([report]) => report.category)
  const count = (category: string) => categories.filter((one) => one === category).length
  expect(count('resource_load_error')).toBe(5)
  expect(count('window_error')).toBe(3)
  expect(count('benign_window_error')).toBe(1)
  expect(reportError.mock.lastCall![0]).toMatchObject({
    category: 'unhandled_rejection',
    message: 'no reason',
  })
})
