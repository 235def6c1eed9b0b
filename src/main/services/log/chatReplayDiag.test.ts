import { readFileSync, statSync, truncateSync } from 'node:fs'
import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

const FILE = 'data/logs/chat-replay-diag.log'

it('moves a large file aside at the first write of a run and at every 200th', async () => {
  const { at } = await startInFreshHome({ [FILE]: '' })
  truncateSync(at(FILE), 6 * 1024 * 1024)
  const { appendChatReplayDiag } = await import('./chatReplayDiag')
  appendChatReplayDiag({ turn: 1 })
  expect(readFileSync(at(FILE), 'utf8')).toMatch(/^\S+Z \{"turn":1\}\n$/)
  expect(statSync(at(FILE)).mode & 0o777).toBe(0o600)
  expect(statSync(at(`${FILE}.1`)).size).toBe(6 * 1024 * 1024)

  truncateSync(at(FILE), 6 * 1024 * 1024)
  for (let write = 1; write < 200; write++) appendChatReplayDiag({})
  expect(statSync(at(FILE)).size).toBeGreaterThan(6 * 1024 * 1024)
  appendChatReplayDiag({})
  expect(statSync(at(FILE)).size).toBeLessThan(100)
})
