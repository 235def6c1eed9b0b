/*
 * Checks the timestamp in zones east of, at and west of UTC, and the JSON line built from
 * arguments of mixed kinds.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { formatLogLine, formatTimestamp } from './lineFormat'

afterEach(() => void vi.unstubAllEnvs())

it.each([
  ['Asia/Shanghai', '2026-12-21T09:05:03.007+08:00'],
  ['UTC', '2026-12-21T01:05:03.007+00:00'],
  ['America/St_Johns', '2026-12-20T21:35:03.007-03:30'],
])('gives the local time of %s with its offset', (zone, text) => {
  // One instant serves all zones; St. John's lies three and a half hours behind, so 01:05 becomes
  // 21:35 of the day before.
  vi.stubEnv('TZ', zone)
  expect(formatTimestamp(new Date('2026-12-21T01:05:03.007Z'))).toBe(text)
})

it('writes the arguments as one message, with whose log it is', () => {
  const cycle: Record<string, unknown> = {}
  // JSON.stringify throws on a cycle, which leads to the plain '[object Object]' in the message.
  cycle.self = cycle
  const error = Object.assign(new Error('boom'), { stack: 'Error: boom\n  at x' })
  const data = ['[Tag]', error, { a: 1 }, cycle, null, 3]
  const call = { level: 'warn', data, date: new Date() } as const
  const line = JSON.parse(formatLogLine(call, { deviceId: 'd1', userId: 'u1' }))
  expect(Object.keys(line)).toEqual(['timestamp', 'level', 'message', 'deviceId', 'userId', 'pid'])
  expect(line).toMatchObject({
    level: 'warn',
    message: '[Tag] Error: boom\n  at x {"a":1} [object Object] null 3',
    deviceId: 'd1',
    userId: 'u1',
  })
})
