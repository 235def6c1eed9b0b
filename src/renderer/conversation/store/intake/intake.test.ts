/*
 * Feeds live and replayed messages into a conversation and checks which turn, if any, they end up
 * in. The main rule is that repetition is harmless: a past or an echo that arrives again adds
 * nothing.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { converse, ends, frame, past, says, user } from '../testing/conversation'

beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

/**
 * A complete exchange as the host tells it: question, answer, end.
 */
const turnOf = (text: string, meta = past) => [
  user(text, meta),
  says(`re: ${text}`, meta),
  ends('end_turn', meta),
]

test('a past that is told twice is shown once', () => {
  const { hear, inShort, startTurn, endTurn } = converse()
  const history = [...turnOf('a'), ...turnOf('b')]
  hear(...history, ...history)
  const expected = [
    ['a', 'completed', 'text re: a'],
    ['b', 'completed', 'text re: b'],
  ]
  expect(inShort()).toEqual(expected)
  startTurn('c')
  endTurn('end_turn')
  // Now the last turn is a live one, and the repeated past must not be appended to it either.
  hear(...history)
  expect(inShort()).toEqual([...expected, ['c', 'completed']])
})

test('a past that is told while an answer runs stays out of it', () => {
  const { hear, startTurn, inShort } = converse()
  startTurn('now')
  // The replay includes its own end message, which must not finish the running turn: `now` is
  // still streaming.
  hear(says('new'), ...turnOf('a'))
  expect(inShort()).toEqual([['now', 'streaming', 'text new']])
})

test('a live message is shown once, and another one begins a turn', () => {
  const { hear, startTurn, endTurn, inShort } = converse()
  const echo = user('a', { requestId: 'r1' })
  startTurn('a')
  // The echo of the prompt opens no second turn, neither at first nor after `x`. The unknown
  // message `b` does, and completes `a` although no end was told for it.
  hear(echo, says('x'), echo, user('b'), says('y'))
  endTurn('end_turn')
  // Once no turn is running, the same frame and a newly made equal one are both ignored.
  hear(echo, user('a', { requestId: 'r1' }))
  expect(inShort()).toEqual([
    ['a', 'completed', 'text x'],
    ['b', 'completed', 'text y'],
  ])
})

test('questions of a past that has ended wait no longer', () => {
  const { hear, inShort } = converse()
  const asks = frame('tool_call', { toolCallId: 'q', title: 'Ask User' }, past)
  hear(user('a', past), asks, ends('end_turn', past))
  // Nobody can answer a question from a replayed past, so it counts as skipped.
  expect(inShort()).toEqual([['a', 'completed', 'Ask User skipped']])
})

test('the context usage counts what was restored where nothing newer is said', () => {
  const { hear, usage } = converse()
  // The restored input tokens stand in for both `used` and `inputTokens`.
  hear(frame('usage_update', { restoredContextSize: 9, restoredInputTokens: 5 }))
  expect(usage.value).toEqual({ size: 9, used: 5, inputTokens: 5, outputTokens: 0 })
  // A `used` of 0 is a value that was said, so neither the 5 from before nor the 500 replaces it.
  hear(frame('usage_update', { used: 0, inputTokens: 500, cost: 1 }))
  expect(usage.value).toMatchObject({ used: 0, inputTokens: 500, cost: 1 })
})

test('a local history begins anew only between turns', () => {
  const { hear, startTurn, turns } = converse()
  const reset = frame('__spindrel_history_reset', {}, past)
  hear(...turnOf('a'), reset)
  expect(turns).toEqual([])
  startTurn('b')
  // With `b` running the reset is ignored, as it would take away the turn that the answer belongs
  // to.
  hear(reset)
  expect(turns).toHaveLength(1)
})

test('a turn tells why its model is asked again, until something comes of it', () => {
  const { hear, startTurn, endTurn, turns } = converse()
  const retries = frame('session_info_update', { status: 'retrying', message: '429 Slow down' })
  startTurn('Draw')
  hear(retries)
  expect(turns[0]!.retryReason).toBe('429 Slow down')
  // Text from the agent counts as content, and content removes the reason.
  hear(says('Here'))
  expect(turns[0]!.retryReason).toBeUndefined()
  hear(retries)
  // The end clears the reason as well, here without any content after the retry.
  endTurn('cancelled')
  expect(turns[0]!.retryReason).toBeUndefined()
})
