/*
 * Pins how a code and a message together lead to a category and a log level. Several rows pair a
 * code with a message that points elsewhere, or a message with signs of two causes, so that a
 * change in precedence or order shows.
 */
import { expect, test } from 'vitest'
import { resolveErrorCategoryByCode } from './errorCategory'

// "5031" fails the three-digit 5xx pattern, so its message decides, whereas "503" settles the
// matter although its message speaks of a timeout.
test.each([
  [' 429 ', '', 'rate_limit', 'warn'],
  ['503', 'request timeout', 'sandbox_connect_fail', 'error'],
  ['5031', 'request timeout', 'sandbox_timeout', 'error'],
  ['-32603', 'internal error', 'session_expired', 'warn'],
  ['internal_timeout', '', 'internal_error', 'warn'],
  ['refusal', 'a policy violation', 'content_refusal', 'warn'],
  ['refusal', 'I would rather not', 'model_refusal', 'warn'],
  ['', 'EROFS: read-only file system, internal error', 'sandbox_readonly_fs', 'error'],
  ['', 'RPC session/selectModel 请求失败：fetch failed', 'internal_error', 'error'],
  ['', 'connect ECONNREFUSED 127.0.0.1:80', 'internal_error', 'error'],
  ['', 'connect ECONNREFUSED 10.0.0.1:80', 'connection_closed', 'warn'],
  ['', 'Initialize timed out after 10000ms', 'unknown', 'error'],
  [null, undefined, 'unknown', 'error'],
])('code %j with %j is %s', (code, message, error_category, log_level) => {
  expect(resolveErrorCategoryByCode(code, message)).toEqual({ error_category, log_level })
})
