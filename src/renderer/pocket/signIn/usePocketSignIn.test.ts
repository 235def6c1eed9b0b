// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { EffectScope } from 'vue'
import { buildKelmUrl } from './gateway'
import { usePocketSignIn } from './usePocketSignIn'

/**
 * Serves as state, code and token alike, so one pattern finds any of them in the log.
 */
const SECRET = 'only-who-scans-may-know'
let replies: Record<string, unknown>
let scope: EffectScope
const saveInspirationToken = vi.fn()
const showToast = vi.fn()
const onSignedIn = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  for (const level of ['debug', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  // Keys are compared with the end of the address, and a number stands for a bare status. Each
  // request looks here anew, so a test can change a reply midway. One reply is wrapped in Response
  // and others aren't, which covers both forms.
  replies = {
    'scan/state': { Response: { State: SECRET } },
    getUnlimitedQRCode: 'QR-PICTURE',
    check_code: { Status: 'success', Code: SECRET },
    'login/token': { Token: SECRET },
  }
  const httpRequest = async ({ url }: { url: string }) => {
    const data = Object.entries(replies).find(([path]) => url.endsWith(path))![1]
    return typeof data === 'number' ? { status: data } : { status: 200, data }
  }
  const getAppConfig = async () => ({ kelmUrl: 'http://gateway/', crvDesktopClientId: 'crv' })
  const sandbox = { reportBusiness: async () => {} }
  const api = { httpRequest, getAppConfig, saveInspirationToken, sandbox }
  Object.assign(window, { api, showToast })
  // Set again for each test, because one makes it false and clearAllMocks forgets calls but not
  // implementations.
  saveInspirationToken.mockResolvedValue(true)
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

async function begin() {
  const signIn = scope.run(() => usePocketSignIn(onSignedIn))!
  // Advancing by nothing still runs pending promises: with the replies above, a whole sign-in is
  // through when begin returns.
  await vi.advanceTimersByTimeAsync(0)
  return signIn
}
const toasts = () => showToast.mock.calls.map(([, type]) => type)

test('a scan ends with a token that lasts a week, and leaves no secret in the log', async () => {
  vi.setSystemTime(1_000_000)
  // Without a status the scan counts as pending, which holds the attempt at 'waiting'.
  replies.check_code = {}
  const { state, qrCode } = await begin()
  expect([state.value, qrCode.value]).toEqual(['waiting', 'data:image/png;base64,QR-PICTURE'])
  replies.check_code = { Status: 'success', Code: SECRET }
  await vi.advanceTimersByTimeAsync(2000)
  // The clock starts at 1,000,000 ms, or 1000 s, and two seconds pass before the scan is seen; a
  // week is 604,800 s.
  expect(saveInspirationToken).toHaveBeenCalledWith({ token: SECRET, expire: 1002 + 604_800 })
  expect(onSignedIn).toHaveBeenCalledWith(SECRET)
  expect(toasts()).toEqual(['success'])
  const { calls } = vi.mocked(console.debug).mock
  // Shows that something was logged, as the next check would also pass on an empty log.
  expect(calls.length).toBeGreaterThan(5)
  // Masking keeps four characters at each end of the secret, so the pattern looks for a longer
  // piece. A plain string such as the picture is logged by its length alone.
  expect(calls.flat().join()).not.toMatch(/only-who-scans|QR-PICTURE/)
})

// Each case breaks another step: before there is a code, after the scan, and at the very end.
test.each([
  ['the gateway is away', () => void (replies['scan/state'] = 503)],
  ['the exchange fails', () => void (replies['login/token'] = {})],
  ['the token can not be stored', () => void saveInspirationToken.mockResolvedValue(false)],
])('when %s, one can try again', async (_, breakIt) => {
  breakIt()
  const { state } = await begin()
  expect([state.value, toasts(), onSignedIn.mock.calls]).toEqual(['failed', ['error'], []])
})

test('a code that nobody scans runs out after five minutes, whatever the gateway says', async () => {
  replies.check_code = 500
  const { state } = await begin()
  // At exactly five minutes the code still counts; it has run out by the end of the next two
  // seconds. The failing checks until then don't end the wait.
  await vi.advanceTimersByTimeAsync(300_000)
  expect(state.value).toBe('waiting')
  await vi.advanceTimersByTimeAsync(2000)
  expect(state.value).toBe('expired')
})

test('what arrives after the pocket was closed signs nobody in', async () => {
  replies.check_code = { Status: 'wait' }
  await begin()
  // The success is set only after the scope has stopped, so a check that went on running would
  // store a token.
  scope.stop()
  replies.check_code = { Status: 'success', Code: SECRET }
  await vi.advanceTimersByTimeAsync(10_000)
  expect(saveInspirationToken).not.toHaveBeenCalled()
})

test.each(['http://gateway', 'http://gateway/kelm', 'http://gateway/kelm/'])(
  'the prefix of the gateway stands once after %s',
  (base) => expect(buildKelmUrl(base, '/kelm/scan/state')).toBe('http://gateway/kelm/scan/state'),
)

test('a code that can’t be drawn signs nobody in, and makes way for another', async () => {
  // Keeps the attempt open, so that the broken picture is reported while a code is being shown.
  replies.check_code = { Status: 'wait' }
  const { state, onBrokenCode, startInspirationAuth } = await begin()
  onBrokenCode()
  replies.check_code = { Status: 'success', Code: SECRET }
  await vi.advanceTimersByTimeAsync(10_000)
  expect([state.value, onSignedIn.mock.calls]).toEqual(['failed', []])
  await startInspirationAuth()
  expect(onSignedIn).toHaveBeenCalledWith(SECRET)
})
