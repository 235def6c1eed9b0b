/*
 * Checks how history frames are held, put in order, stripped of repeats and closed with a made
 * end. The helpers build small frames and run them through a replay that is opened at once, so
 * each test compares a plain list of what was delivered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SessionNotification } from '../../../../shared/session'
import { makeHistoryKey } from './historyKey'
import { createHistoryReplay } from './historyReplay'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const frame = (kind: string, offset?: number, mode = 'history') =>
  ({
    sessionId: 's1',
    update: { sessionUpdate: kind },
    _meta: { 'spindrel-ext': { mode, offset } },
  }) as SessionNotification
const live = (kind: string) => frame(kind, undefined, 'live')

function replayOf(frames: SessionNotification[], { skip = false, isPrompting = false } = {}) {
  const shown: string[] = []
  const replay = createHistoryReplay({
    skip,
    isPrompting: () => isPrompting,
    isStreamClosed: () => false,
    deliver: ({ update, _meta }) =>
      void shown.push(update.sessionUpdate + (_meta?.['spindrel-ext']?.synthetic ? ' made' : '')),
  })
  // Accepted before open, so history is buffered and live frames wait behind it; open then
  // delivers both before it returns.
  frames.forEach(replay.accept)
  replay.open('s1')
  return { shown, ...replay }
}

const MADE_END = '__spindrel_session_end_turn made'
const user = frame('user_message_chunk', 1)
const end = frame('__spindrel_session_end_turn', 9)

test('a frame without a place in the history is known by its content', () => {
  const plan = { sessionId: 's1', update: { sessionUpdate: 'plan', entries: [] } }
  // The update is 37 characters as JSON, followed by its hash, here negative.
  expect(makeHistoryKey(plan)).toBe('s1#plan#h:37:-2113455731')
})

test('the past is shown in order and once, then what came meanwhile', () => {
  const frames = [user, live('agent_message_chunk'), frame('plan', 2), frame('plan', 2), end]
  const { shown, accept } = replayOf(frames)
  expect(shown).toEqual([
    'user_message_chunk',
    'plan',
    '__spindrel_session_end_turn',
    'agent_message_chunk',
  ])
  // The keys outlive the buffer: offset 2 is still dropped after opening, while offset 3 is new.
  accept(frame('plan', 2))
  accept(frame('tool_call', 3))
  expect(shown.slice(4)).toEqual(['tool_call'])
})

test('a past that breaks off inside a turn is closed, at once when its usage is known', () => {
  const open = replayOf([user])
  const used = replayOf([user, frame('usage_update', 2)])
  // Usage after the last user message sets the delay to 0; without it the made end waits 3,000 ms.
  vi.advanceTimersByTime(1)
  expect(used.shown.at(-1)).toBe(MADE_END)
  expect(open.shown).not.toContain(MADE_END)
  vi.advanceTimersByTime(3_000)
  expect(open.shown.at(-1)).toBe(MADE_END)
})

test('a turn that goes on is not closed', () => {
  const { shown, accept } = replayOf([user])
  // A live frame clears the timer of the made end.
  accept(live('agent_message_chunk'))
  vi.runAllTimers()
  expect(shown).toEqual(['user_message_chunk', 'agent_message_chunk'])
})

test.each([{ skip: true }, { isPrompting: true }])('nothing is replayed with %j', (options) => {
  const { shown, accept } = replayOf([user], options)
  vi.runAllTimers()
  accept(live('agent_message_chunk'))
  expect(shown).toEqual(['agent_message_chunk'])
})

test('a past that has gone quiet is shown, though the clock is set back meanwhile', async () => {
  vi.useRealTimers()
  // Only Date is faked: the quiet of 200 ms is measured with performance.now, which the jump back
  // of an hour leaves alone. A wait that went by Date would lose the race to the two real seconds.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { waitForQuiet } = replayOf([user])
  vi.setSystemTime(Date.now() - 3_600_000)
  const late = new Promise((resolve) => setTimeout(resolve, 2_000, 'late'))
  expect(await Promise.race([waitForQuiet(), late])).toBe(true)
})
