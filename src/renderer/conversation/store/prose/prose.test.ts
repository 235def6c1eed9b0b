/*
 * Plays streamed frames into a conversation and compares the resulting blocks in short form. The
 * tests cover how pieces join into blocks, which frames are dropped, and how an answer that comes
 * again under another request is held back, hidden or shown.
 */
import { expect, test, vi } from 'vitest'
import { watchEffect } from 'vue'
import {
  blocksInShort,
  converse,
  ends,
  frame,
  past,
  says,
  thinks,
  user,
} from '../testing/conversation'

const ANSWER = 'The poster shows a library at night.'

test('a first prompt streams its thoughts and its text', () => {
  const { hear, startTurn, endTurn, turns } = converse()
  const turn = startTurn('Draw')
  hear(user('Draw'), thinks('Let me'), thinks(' see.'), says('A '), says('poster.'))
  expect(turns).toHaveLength(1)
  expect(blocksInShort(turn)).toEqual(['thinking Let me see.', 'text A poster.'])
  // The first text closes the thought before it, which stops its streaming and fixes its duration.
  expect(turn.blocks[0]).toMatchObject({ isStreaming: false, durationMs: expect.any(Number) })
  expect(turn.blocks[1]).toMatchObject({ isStreaming: true, isOpen: true })
  endTurn('end_turn')
  expect(turn).toMatchObject({ status: 'completed', stopReason: 'end_turn' })
  expect(turn.blocks[1]).toMatchObject({ isStreaming: false, isOpen: false })
})

test('whatever shows a conversation follows it', () => {
  const { hear, startTurn, endTurn, turns } = converse()
  const shown: unknown[] = []
  const look = () => shown.push(turns.map((turn) => [turn.status, ...blocksInShort(turn)!]))
  // With the sync flush the effect runs at each change, so the last entry is the current state
  // without waiting for a tick.
  watchEffect(look, { flush: 'sync' })
  startTurn('')
  hear(says('a'), says('b'))
  expect(shown.at(-1)).toEqual([['streaming', 'text ab']])
  endTurn('cancelled')
  expect(shown.at(-1)).toEqual([['cancelled', 'text ab']])
})

// An offset counts within its session: offset 7 heard twice from one session adds b once, but the
// same offset from ses-2 is a new piece.
test.each([
  ['the same frame', says('b', { offset: 7 }), says('b', { offset: 7 }), 'text ab'],
  [
    'two sessions that count alike',
    says('b', { offset: 7 }),
    { ...says('c', { offset: 7 }), sessionId: 'ses-2' },
    'text abc',
  ],
])('%s', (_name, one, other, expected) => {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  hear(says('a'), one, other)
  expect(blocksInShort(turn)).toEqual([expected])
})

test("a sub-agent's text stands apart from the agent's own", () => {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  const nested = { parentToolUseId: 'call-1' }
  // The thought b closes only the agent's own text a, so y still goes on with x in the sub-agent's
  // scope, while c has to begin a new block.
  hear(says('a'), says('x', nested), thinks('b'), says('y', nested), says('c'))
  expect(blocksInShort(turn)).toEqual(['text a', 'text xy', 'thinking b', 'text c'])
})

test('a replay keeps its messages apart, a live answer goes on', () => {
  const message = (messageId: string, meta = {}) =>
    frame('agent_message_chunk', { text: messageId, messageId }, meta)
  const { hear, startTurn, turns } = converse()
  hear(user('past', past), message('m1', past), message('m2', past), ends('end_turn', past))
  startTurn('now')
  const live = { requestId: 'r2' }
  // The second id doesn't split the live answer: m4 finds no block of its own and goes on with the
  // open one of m3.
  hear(message('m3', live), message('m4', live))
  expect(turns.map(blocksInShort)).toEqual([['text m1', 'text m2'], ['text m3m4']])
})

// The guard decides at 20 characters. In pieces, the first 19 letters are held and the 20th marks
// the request as dropped, so even ' After' stays hidden. 'The post' still fits the earlier answer,
// but ' office.' doesn't, and all of it appears at once. A thought in between frees 'The ' as a
// block of its own.
test.each([
  ['the whole answer again', [says(ANSWER, { requestId: 'r2' })], []],
  [
    'the answer again in pieces, and whatever follows it',
    ANSWER.slice(0, 24)
      .split('')
      .map((letter) => says(letter, { requestId: 'r2' })),
    [],
  ],
  [
    'an answer that only begins alike',
    ['The ', 'post', ' office.'].map((piece) => says(piece, { requestId: 'r2' })),
    ['text The post office. After'],
  ],
  [
    'a short answer that is followed by something else',
    [says('The ', { requestId: 'r2' }), thinks('hm', { requestId: 'r2' })],
    ['text The ', 'thinking hm', 'text  After'],
  ],
])('another request brings %s', (_name, notifications, shown) => {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  // The thought closes the first answer; while that block was open, the text of r2 would simply be
  // added to it.
  hear(
    says(ANSWER, { requestId: 'r1' }),
    thinks('done'),
    ...notifications,
    says(' After', { requestId: 'r2' }),
  )
  expect(blocksInShort(turn)?.slice(2)).toEqual(shown)
})

test('what was held back as a possible repetition is shown when the turn ends', () => {
  const { hear, startTurn, endTurn } = converse()
  const turn = startTurn('')
  hear(says(ANSWER, { requestId: 'r1' }), thinks('done'), says('The', { requestId: 'r2' }))
  // 'The' fits the earlier answer but is too short to be judged, so there is no third block yet.
  expect(turn.blocks).toHaveLength(2)
  endTurn('end_turn')
  expect(blocksInShort(turn)?.at(-1)).toBe('text The')
})

test('what is left of an earlier answer does not enter the next one', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { hear, startTurn, endTurn, isStaleLiveChunk } = converse()
  startTurn('first')
  hear(user('first', { requestId: 'r1' }))
  endTurn('cancelled')
  const turn = startTurn('second')
  // Request r1 was heard in the first turn, so its text stays out of the second, with a single
  // warning.
  const late = says('too late', { requestId: 'r1' })
  hear(late)
  expect(turn.blocks).toEqual([])
  expect(isStaleLiveChunk(late)).toBe(true)
  expect(warn).toHaveBeenCalledOnce()
})
