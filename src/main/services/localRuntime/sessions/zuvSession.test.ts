/*
 * Checks how a session gets on when the runtime refuses every cancellation: the turn is given up
 * at the second refusal, and what still comes of it is kept apart from the next answer.
 */
import { expect, test } from 'vitest'
import type { SessionEvent } from '../../../../shared/localRuntime'
import { createZuvSession } from './zuvSession'
import type { CallRpc } from './zuvSession'

test('a stop that is always refused holds up one message at most, whose answer is its own', async () => {
  const callRpc = (async (method: string) => {
    if (method === 'session/cancel') throw new Error('Unknown turn')
  }) as CallRpc
  const session = createZuvSession(callRpc)
  await session.prompt('s', [])
  await expect(session.interrupt('s')).rejects.toThrow('Unknown turn')
  // The first refusal was only noted and thrown on. This one gives the turn up and marks the
  // session as overdue, so the next prompt isn't turned away as busy.
  await session.interrupt('s')
  await session.prompt('s', [])
  expect(session.isPrompting('s')).toBe(true)

  const hear = (type: SessionEvent['type']) => {
    const event = { type, seq: 0, time: 0, data: {} } as SessionEvent
    // Asked before the end is noted, since a user message clears the overdue mark that
    // `noteTurnEnd` goes by.
    const isOfUse = session.isOfUse('s', { type: 'event', event })
    if (type === 'turn/end') session.noteTurnEnd('s')
    return [isOfUse, session.isPrompting('s')]
  }
  // Of the first message, behind which the second waits.
  expect([hear('assistant/message'), hear('turn/end')]).toEqual([
    [false, true],
    [false, true],
  ])
  // The user message shows that the second turn has begun, so the end after it counts.
  expect([hear('user/message'), hear('turn/end')]).toEqual([
    [true, true],
    [true, false],
  ])
})
