/*
 * Runs failures through the ordered rules and checks the category and a telling piece of the
 * reason. Several carry signs of two causes at once, so they hold the order of the rules in place
 * as well as the single tests.
 */
import { expect, test } from 'vitest'
import { resolveGenerateError } from './generateError'

const error = (message: string, fields: object = {}) => Object.assign(new Error(message), fields)
/**
 * The zone stands between the time and 重置, so the expected reason shows that it is cut off.
 */
const limited = '429 当前模型使用量已超出，将在 2026-01-02 03:04:05 UTC+8 重置'

test.each<[string, unknown, string, string]>([
  [
    'a gone session inside a gateway failure',
    error('502', { cause: error('session not bound') }),
    'session_expired',
    '沙箱会话已失效',
  ],
  [
    'an expired sign-in that speaks of limits',
    error('429 rate limit', { code: 401 }),
    'api_key_invalid',
    '登录已过期',
  ],
  ['a limit with its end', error(limited), 'rate_limit', '（预计 2026-01-02 03:04:05 重置）'],
  [
    'a gateway that timed out',
    error('504 upstream timeout'),
    'sandbox_connect_fail',
    '沙箱服务连接失败',
  ],
  [
    'a status beside a code in words',
    error('x', { code: 'ECONNRESET', status: 502 }),
    'sandbox_connect_fail',
    'HTTP 502',
  ],
  ['a slow start', error('Initialize timed out after 30000ms'), 'sandbox_timeout', '（30秒）'],
  ['a refusal with words', error('no', { stopReason: 'refusal' }), 'content_refusal', '内容审核'],
  ['a sandbox that was removed', error('gone', { status: 404 }), 'session_expired', '已被回收'],
  ['an image of another type', error('IMAGE_TYPE_MISMATCH'), 'internal_error', '图片格式'],
  ['nothing', null, 'unknown', '未知错误'],
])('%s', (_, failure, errorType, reason) => {
  const resolution = resolveGenerateError(failure)
  expect(resolution.errorType).toBe(errorType)
  expect(resolution.reason).toContain(reason)
})

test('the raw text holds every different text once', () => {
  // The outer error gives "a" twice and the nested one "b" and "a"; the first appearance of each
  // sets the order.
  const failure = error('a', { _rawMessage: 'a', data: { msg: 'b', reason: 'a' } })
  expect(resolveGenerateError(failure).rawMessage).toBe('a\nb')
})
