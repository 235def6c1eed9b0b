import { expect, test } from 'vitest'
import { createZuvSession } from './zuvSession'
import type { CallRpc } from './zuvSession'

test('a stop that is always refused holds up one message at most', async () => {
  const callRpc = (async (method: string) => {
    if (method === 'session/cancel') throw new Error('Unknown turn')
  }) as CallRpc
  const session = createZuvSession(callRpc)
  await session.prompt('s', [])
  await expect(session.interrupt('s')).rejects.toThrow('Unknown turn')
  await session.interrupt('s')
  await session.prompt('s', [])
  expect(session.isPrompting('s')).toBe(true)
})
