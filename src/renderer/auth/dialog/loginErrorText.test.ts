/*
 * Checks how failures become login messages: the service's own words survive without their IPC
 * prefix, network failures become their keys, and an empty message becomes the fallback.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { loginErrorText } from './loginErrorText'

/**
 * The translator returns the key it is given, so the expectations name keys instead of translated
 * texts.
 */
const told = (message: string) =>
  loginErrorText(new Error(message), 'login.errors.loginFailed', (key) => key)

afterEach(() => vi.unstubAllGlobals())

test.each([
  [
    "Error invoking remote method 'auth:phoneLogin': Error: 该手机号暂无可用的登录身份，请联系管理员确认后重试",
    '该手机号暂无可用的登录身份，请联系管理员确认后重试',
  ],
  ['net.request timeout after 15000ms', 'login.errors.timeout'],
  ['网络已断开，请检查网络连接后重试', 'login.errors.networkOffline'],
  ['', 'login.errors.loginFailed'],
])('%j is told as %s', (message, text) => {
  expect(told(message)).toBe(text)
})

test('without a network every failure is that one', () => {
  vi.stubGlobal('navigator', { onLine: false })
  expect(told('验证码错误')).toBe('login.errors.networkOffline')
})
