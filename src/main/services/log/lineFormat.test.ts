import { afterEach, expect, it, vi } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

afterEach(() => void vi.unstubAllEnvs())

it.each([
  ['Asia/Shanghai', '2026-12-21T09:05:03.007+08:00'],
  ['UTC', '2026-12-21T01:05:03.007+00:00'],
  ['America/St_Johns', '2026-12-20T21:35:03.007-03:30'],
])('gives the local time of %s with its offset', async (zone, text) => {
  vi.stubEnv('TZ', zone)
  const { formatTimestamp } = await import('./lineFormat')
  expect(formatTimestamp(new Date('2026-12-21T01:05:03.007Z'))).toBe(text)
})

it('writes the arguments as one message, with who was signed in at that moment', async () => {
  await startInFreshHome({ 'data/.device-id': 'd1' })
  const { formatLogLine } = await import('./lineFormat')
  const { setAuthEntry } = await import('../auth/authStore')
  const cycle: Record<string, unknown> = {}
  cycle.self = cycle
  const error = Object.assign(new Error('boom'), { stack: 'Error: boom\n  at x' })
  const line = JSON.parse(formatLogLine('warn', ['[Tag]', error, { a: 1 }, cycle, null, 3]))
  expect(Object.keys(line)).toEqual(['timestamp', 'level', 'message', 'deviceId', 'userId', 'pid'])
  expect(line).toMatchObject({
    level: 'warn',
    message: '[Tag] Error: boom\n  at x {"a":1} [object Object] null 3',
    deviceId: 'd1',
    userId: '',
  })

  const userIdWith = (user: object) => {
    setAuthEntry('qf_userInfo', user)
    return JSON.parse(formatLogLine('info', ['x'])).userId
  }
  expect(userIdWith({ UserId: 123, user_id: 'u-9' })).toBe('123')
  expect(userIdWith({ user_id: 'u-9' })).toBe('u-9')
})
