/*
 * Checks how tool call frames become blocks: how calls are matched, how streamed pieces add up,
 * how failures are explained and when silence ends a call. The frames pass through a whole store,
 * and most results are read as title and status.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ToolCallBlockRecord } from '../../chatTurn'
import { blocksInShort, converse, frame, says } from '../testing/conversation'

// Runs after each test, so that a failure in the one with the fake clock cannot leave that clock
// to others.
afterEach(() => void vi.useRealTimers())

const text = (value: string) => [{ type: 'content', content: { type: 'text', text: value } }]
const call = (fields: object) => frame('tool_call', { toolCallId: 'c1', title: 'Bash', ...fields })
const update = (fields: object) => frame('tool_call_update', { toolCallId: 'c1', ...fields })

function turnWith(...frames: ReturnType<typeof frame>[]) {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  hear(...frames)
  return turn
}

test('a call is one block, which grows with what streams and takes the final result whole', () => {
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  hear(call({ rawInput: '{"a":' }), call({ status: 'in_progress', title: 'ls' }))
  // The pieces are joined: 'a' and 'b' give 'ab', and '{"a":' with '1}' gives '{"a":1}'.
  hear(update({ content: text('a') }), update({ content: text('b'), rawInput: '1}' }))
  const [block] = turn.blocks as ToolCallBlockRecord[]
  expect(blocksInShort(turn)).toEqual(['ls in_progress'])
  expect(block).toMatchObject({ contents: text('ab'), rawInput: '{"a":1}' })
  // A completed update replaces the contents instead of adding to them, and input that is an
  // object replaces the streamed text.
  hear(update({ content: text('all'), status: 'completed', rawInput: { a: 1 } }))
  expect(block).toMatchObject({ contents: text('all'), rawInput: { a: 1 }, status: 'completed' })
})

test('a call that failed says why, in the last lines of what it tells', () => {
  const output = text('Building\nDrawing\nNo such font\n(Ended with status 1)\n')
  // Of the four lines that remain after trimming, the last two become the reason.
  const turn = turnWith(call({}), update({ status: 'failed', content: output }))
  expect(turn.blocks[0]).toMatchObject({ errorMessage: 'No such font\n(Ended with status 1)' })
})

test('updates of one call that carry no number count by what they say', () => {
  // Without _meta a frame has no offset, so a repetition can be known only by its content. The
  // last 'in_progress' must not reopen the completed call.
  const local = (fields: object) => ({ ...update(fields), _meta: undefined })
  const [running, done] = [{ status: 'in_progress' }, { status: 'completed' }].map(local)
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  hear(call({}), running!, running!, done!, running!)
  expect(blocksInShort(turn)).toEqual(['Bash completed'])
})

test('calls without an identifier are told apart by their title', () => {
  const unnamed = (fields: object) => call({ toolCallId: undefined, ...fields })
  const done = unnamed({ status: 'completed' })
  // The second frame has the same title and kind as the first and completes its block; 'ls'
  // matches nothing and gets a block of its own.
  expect(blocksInShort(turnWith(unnamed({}), done, unnamed({ title: 'ls' })))).toEqual([
    'Bash completed',
    'ls pending',
  ])
})

test('an update of an unknown call goes to the newest one that still runs', () => {
  // Nothing is known of c2, so the running c1 takes the update and with it the new identifier and
  // title.
  const turn = turnWith(call({}), frame('tool_call_update', { toolCallId: 'c2', title: 'ls' }))
  expect(turn.blocks).toMatchObject([{ toolCallId: 'c2', title: 'ls' }])
})

test('text goes on above a nested call and begins anew after an own one', () => {
  const nested = frame('tool_call', { toolCallId: 'n', title: 'rm' }, { parentToolUseId: 'c1' })
  // The nested call has another scope, so 'b' still joins 'a' in the block above it. The call in
  // the text's own scope closes that block, and 'c' opens a new one.
  const turn = turnWith(says('a'), nested, says('b'), call({}), says('c'))
  expect(blocksInShort(turn)).toEqual(['text ab', 'rm pending', 'Bash pending', 'text c'])
})

test('a call that has been silent for long is given up, but not while the agent writes', () => {
  vi.useFakeTimers()
  const usage = () => frame('usage_update', { used: 1 })
  const { hear, startTurn } = converse()
  const turn = startTurn('')
  hear(call({}))
  // The call is silent for longer than the limit of 300 seconds, but the text that follows shows
  // that the turn is alive.
  vi.advanceTimersByTime(360_000)
  hear(says('still here'), usage())
  expect(blocksInShort(turn)).toEqual(['Bash pending', 'text still here'])
  // Now the text is too old as well. The usage update sets off a scan without counting as activity
  // of the turn.
  vi.advanceTimersByTime(301_000)
  hear(usage())
  expect(turn.blocks[0]).toMatchObject({
    status: 'failed',
    timeoutReason: 'tool_call_idle_timeout',
    errorMessage: '工具调用超时，请重试',
  })
})
