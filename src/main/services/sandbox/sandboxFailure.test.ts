import { expect, test, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { setAuthExpiredHandler } from '../http/authExpired'
import { computeIsFatal, normalizeSandboxError, resolveSandboxFailure } from './sandboxFailure'

installShell(createFakeShell().shell)

const error = (message: string, fields: object = {}) => Object.assign(new Error(message), fields)

test.each([
  [error('Initialize timed out after 45000ms'), 45_000],
  [error('沙箱响应超时'), 30_000],
  [error('gone', { name: 'TimeoutError' }), 30_000],
])('every time-out takes one form: %s', (failure, ms) => {
  expect(normalizeSandboxError(failure)).toMatchObject({
    code: 'session_connect_timeout',
    message: `ACP connect failed: Initialize timed out after ${ms}ms`,
    _rawMessage: failure.message,
    cause: failure,
  })
})

test('other failures stay as they are, those of the agent too', () => {
  const refused = error('Failed to load session, code: -32000: timeout')
  for (const failure of [refused, error('odd'), 'timeout', null])
    expect(normalizeSandboxError(failure)).toBe(failure)
})

test('an expired sign-in is announced once for each failure', () => {
  const announce = vi.fn()
  setAuthExpiredHandler(announce)
  const options = { source: 'one-shot', token: 'current' }
  const failure = error('no', { code: 401 })
  resolveSandboxFailure(failure, { ...options, skipSideEffects: true })
  const first = resolveSandboxFailure(failure, options)
  expect(resolveSandboxFailure(failure, options)).toEqual(first)
  expect(first).toMatchObject({ needConfigKey: true, isFatal: true })
  expect(announce.mock.calls).toEqual([['one-shot', 'current']])
})

test.each([
  [{ code: 4066 }, true],
  [{ code: '4066' }, false],
  [{ response: { data: { code: 4066 } } }, true],
  [{ code: 1, response: { data: { code: 4066 } } }, false],
  [{ name: 'SandboxConnectFailedError' }, true],
])('%j is fatal: %s', (failure, isFatal) => {
  expect(computeIsFatal('sandbox_connect_fail', failure)).toBe(isFatal)
})
