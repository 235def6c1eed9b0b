/*
 * Covers how a failure text is assigned a kind, how nested errors are searched, what the user
 * finally reads and how thrown values become errors. The text cases include near misses, such as a
 * question about connection errors, that must stay unclassified.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  isNetworkError,
  normalizeThrownError,
  resolveNetworkErrorKind,
  toFriendlyErrorMessage,
} from './networkErrors'

// A stubbed navigator that reports offline would otherwise reach later tests and change what they
// read.
afterEach(() => vi.unstubAllGlobals())

// The two 连接已中断 rows differ in their endings: the first is the whole message of a rule and gets
// its kind, the second only has the friendly opening and falls to generic.
test.each([
  ['net::ERR_INTERNET_DISCONNECTED', 'offline'],
  ['getaddrinfo ENOTFOUND host', 'dns'],
  ['net::ERR_TUNNEL_CONNECTION_FAILED', 'proxy'],
  ['net::ERR_CERT_DATE_INVALID', 'cert'],
  ['net.request timeout after 15000ms', 'timeout'],
  ['Initialize timed out after 10000ms', null],
  ['[model] Connection error.', 'interrupted'],
  ['帮我分析 connection error 这个报错', null],
  ['net::ERR_SOMETHING_NEW', 'generic'],
  ['连接已中断，请稍后重试', 'interrupted'],
  ['连接已中断，请检查网络后重试', 'generic'],
  ['', null],
])('%j shows a network failure of kind %s', (text, kind) => {
  expect(resolveNetworkErrorKind(text)).toBe(kind)
})

const causedBy = (depth: number, inner: object): object =>
  depth === 0 ? inner : { cause: causedBy(depth - 1, inner) }

test('a network failure is found inside other errors, three levels down and no deeper', () => {
  const lost = { message: 'fetch failed' }
  // The outer error is level 0, so three causes put the lost fetch on level 3, the last one
  // visited.
  expect(isNetworkError(causedBy(3, lost))).toBe(true)
  expect(isNetworkError(causedBy(4, lost))).toBe(false)
  expect(isNetworkError({ code: 'ECONNRESET' })).toBe(true)
  const loop: Record<string, unknown> = { message: 'odd' }
  // An error that is its own cause is collected once, so the search ends.
  loop.cause = loop
  expect(isNetworkError(loop)).toBe(false)
})

const viaChannel = "Error invoking remote method 'sandbox:initSession': Error: "

test.each([
  [`${viaChannel}net::ERR_INTERNET_DISCONNECTED`, '网络已断开，请检查网络连接后重试'],
  [new TypeError('Error: Error: 文件不存在'), '文件不存在'],
  ['RPC session/selectModel 请求失败：fetch failed', '本地服务异常，请稍后重试或重启客户端'],
  [{ message: '', cause: { message: 'ETIMEDOUT' } }, '网络连接异常，请检查网络后重试'],
  [{ _rawMessage: 'socket hang up', message: '出错了' }, '连接已中断，请稍后重试'],
  [null, '操作失败，请稍后重试'],
])('the user reads of %j: %s', (error, message) => {
  expect(toFriendlyErrorMessage(error)).toBe(message)
})

test('an offline page blames the network for everything but the local service', () => {
  vi.stubGlobal('navigator', { onLine: false })
  expect(toFriendlyErrorMessage('文件不存在')).toBe('网络已断开，请检查网络连接后重试')
  expect(toFriendlyErrorMessage('zuv host exited')).toBe('本地服务异常，请稍后重试或重启客户端')
})

test.each([
  ['broken', 'Error', 'broken'],
  [null, 'Error', 'unknown error'],
  [new Event('close'), 'SandboxTransportEvent', 'transport close event'],
])('whatever was thrown becomes an error: %j', (thrown, name, message) => {
  expect(normalizeThrownError(thrown)).toMatchObject({ name, message })
})
