import { readFileSync } from 'node:fs'
import { afterEach, expect, it, vi } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

afterEach(() => void vi.useRealTimers())

it('beats every five seconds and empties a file that has grown too large', async () => {
  const { at } = await startInFreshHome({ 'data/logs/heartbeat.log': 'x'.repeat(1024 * 1024 + 1) })
  vi.useFakeTimers()
  const { heartbeatSeq, startMainHeartbeat } = await import('./heartbeat')
  startMainHeartbeat()
  startMainHeartbeat()
  vi.advanceTimersByTime(5_000)
  const lines = readFileSync(at('data/logs/heartbeat.log'), 'utf8').trim().split('\n')
  expect(lines).toEqual([
    expect.stringMatching(/^\S+Z seq=1 reason=start rss=\d+MB heap=\d+MB$/),
    expect.stringMatching(/^\S+Z seq=2 reason=tick rss=\d+MB heap=\d+MB$/),
  ])
  expect(heartbeatSeq()).toBe(2)
})
