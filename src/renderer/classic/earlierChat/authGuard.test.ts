// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { authGuard } from './authGuard'

test.each([
  [{ status: 401 }, true],
  [{ statusCode: 401 }, true],
  [{ status: 500, statusCode: 401 }, false],
  [{ status: '401' }, false],
  [Object.assign(new Error('x'), { name: 'AuthenticationError' }), true],
  [{ message: '', error: 'unauthorized' }, false],
  [new Error('HTTP 401 '), true],
  ['error 4012', false],
  [401, true],
  [null, false],
])('%j is a refusal of credentials: %s', (error, isRefusal) => {
  expect(authGuard.isAuthError(error)).toBe(isRefusal)
})

test('credentials are told from their absence, and never written down', () => {
  const given = (settings: object) => {
    Object.assign(window, { AppState: { settings } })
    return authGuard.hasAuth()
  }
  expect([{}, { clientId: 'a' }, { authType: 'cli' }, { authToken: 'secret' }].map(given)).toEqual([
    false,
    false,
    true,
    true,
  ])
  expect(authGuard.describeAuthSnapshot()).toBe(
    'authType= authToken=set(6) apiKey=empty clientId=empty clientSecret=empty spindrelUserId=empty',
  )
})
