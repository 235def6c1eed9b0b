/*
 * Plays whole conversations through the store and checks the status and blocks that turns end up
 * with. The cases cover stop reasons, reported and stored failures, failed sends, and updates that
 * arrive after the end. Most build a conversation with converse(), feed it frames through hear,
 * and compare a short form of the result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ErrorAction } from '../../../../shared/errors/turn'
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

const RETRY: ErrorAction = { type: 'retry', label: 'Retry' }

beforeEach(() => {
  // Fakes Date.now as well as the timers, so the age of an ended turn moves along with
  // advanceTimersByTime.
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => void vi.useRealTimers())

const asks = frame('available_commands_update', { availableCommands: [{ description: 'Which?' }] })
const calls = frame('tool_call', { toolCallId: 'c1', title: 'Bash' })
const plans = frame('plan', { entries: [{ content: 'Sketch', status: 'in_progress' }] })

// The pairs differ in one point: max_tokens is an error only when nothing was said, and of the two
// raw failure texts SANDBOX_BUSY gives way to its error while 429003 TPM stays beside it.
test.each([
  ['end_turn', [says('done')], 'completed', ['text done']],
  ['cancelled', [calls, asks], 'cancelled', ['Bash cancelled', 'Which? skipped']],
  ['end_turn', [calls, plans, asks], 'waiting_user', ['Bash completed', 'plan', 'Which? waiting']],
  ['max_tokens', [says('half an ans')], 'completed', ['text half an ans']],
  ['max_tokens', [], 'error', ['error max_tokens']],
  ['refusal', [says('No.')], 'error', ['error refusal']],
  ['end_turn', [says('SANDBOX_BUSY')], 'error', ['error SANDBOX_BUSY']],
  ['error', [says('429003 TPM')], 'error', ['text 429003 TPM', 'error 429003']],
])('a turn that ends with %s after %j is %s', (stopReason, frames, status, blocks) => {
  const { startTurn, hear, endTurn, currentTurn } = converse()
  const turn = startTurn('Draw')
  // The frames are shared by several cases, so each run hears copies and can't change what the
  // next one gets.
  hear(...frames.map((one) => structuredClone(one)))
  endTurn(stopReason)
  expect([turn.status, turn.stopReason, blocksInShort(turn)]).toEqual([status, stopReason, blocks])
  expect(currentTurn.value).toBeUndefined()
})

test('a turn tells why its own session failed, and no other turn does', () => {
  const failing = frame('session_info_update', { status: 'error', message: 'The model is gone' })
  // Two separate stores: only the first hears the failure, though both turns end with 'error'.
  const [one, other] = [converse(), converse()]
  for (const chat of [one, other]) chat.startTurn('Draw')
  one.hear(failing)
  for (const chat of [one, other]) chat.hear(says('x'), ends('error'))
  expect(one.turns[0]?.blocks[1]).toMatchObject({ message: expect.stringContaining('The model') })
  expect(blocksInShort(other.turns[0])).toEqual(['text x'])
  // The failure was used up by the first turn; a second one in the same store that ends with
  // 'error' shows its text alone.
  one.startTurn('Again')
  one.hear(says('y'), ends('error'))
  expect(blocksInShort(one.turns[1])).toEqual(['text y'])
})

// The same failure is reported in both cases. Only an answer that is itself the raw failure text
// is replaced; a real beginning of an answer stays above the error.
test.each([
  ['Here is the first part', ['text Here is the first part', 'error 402']],
  ['402 insufficient balance', ['error 402']],
])('when its service fails, of the answer "%s" this is shown: %j', (answer, shown) => {
  const { startTurn, hear, turns } = converse()
  startTurn('Draw')
  const message = '402 insufficient balance'
  hear(says(answer), frame('session_info_update', { status: 'error', message }), ends('error'))
  expect(blocksInShort(turns[0])).toEqual(shown)
})

// Both ends are replayed with 'end_turn', so the single thought is what makes the second turn
// 'completed'.
test('a replayed turn without an answer was stopped, one with thoughts was not', () => {
  const { hear, inShort } = converse()
  hear(user('a', past), ends('end_turn', past))
  hear(user('b', past), thinks('hm', past), ends('end_turn', past))
  expect(inShort()).toEqual([
    ['a', 'cancelled'],
    ['b', 'completed', 'thinking hm'],
  ])
})

test('a failed send shows beside what came, without the raw text that it explains', () => {
  const { startTurn, hear, errorTurn } = converse()
  const turn = startTurn('Draw')
  hear(says('a'), calls, says('EROFS: read-only file system'))
  // The handler found by this action owns the EROFS text and removes it, while 'a' and the tool
  // call stay. The single action also becomes the list of actions checked below.
  errorTurn('No space', 'sandbox_readonly_fs', { type: 'rebuild_sandbox', label: 'Rebuild' })
  expect(blocksInShort(turn)).toEqual(['text a', 'Bash completed', 'error sandbox_readonly_fs'])
  expect(turn.blocks[0]).toMatchObject({ isStreaming: false })
  expect(turn.blocks.at(-1)).toMatchObject({ actions: [{ type: 'rebuild_sandbox' }] })
})

// The failure comes when no turn is running. Without attachments the last turn is empty and is
// removed, so 'first' takes the error; with one image it is kept and fails itself.
test.each([
  ['an empty message gives way to the turn before it', [], ['first error']],
  [
    'a message of attachments alone keeps its failure',
    [{ url: 'a', name: 'a' }],
    ['first completed', ' error'],
  ],
])('%s', (_name, images, expected) => {
  const { startTurn, endTurn, errorTurn, turns } = converse()
  startTurn('first')
  endTurn('end_turn')
  startTurn('', undefined, images)
  endTurn('end_turn')
  errorTurn('Not sent')
  expect(turns.map((turn) => `${turn.userMessage.content} ${turn.status}`)).toEqual(expected)
})

test('a stored failure is shown once, at the turn that it belongs to', () => {
  const { startTurn, endTurn, hydrateErrorEntry, inShort } = converse()
  const long = 'Draw'.repeat(2_000)
  // The cut comes before the trim: 4,000 characters with the leading space leave 3,999 to compare.
  // Trimming first would shift the cut by one character, and the turn would not be found.
  const userText = ` ${long}`.slice(0, 4_000)
  const snapshot = { message: 'Lost', code: 'x', action: RETRY, userText, createdAt: 5 }
  startTurn(` ${long}`)
  endTurn('end_turn')
  const inOtherWords = { ...snapshot, message: 'Gone' }
  // The second is refused because its message is on show, the third because the turn it belongs to
  // already has the status 'error'.
  const shown = [snapshot, snapshot, inOtherWords].map(hydrateErrorEntry)
  expect(shown).toEqual([true, false, false])
  // No turn has this text, so a new one is added at the end to carry the failure.
  expect(hydrateErrorEntry({ ...snapshot, message: 'Other', userText: 'Unknown' })).toBe(true)
  // Something was said after it.
  expect(hydrateErrorEntry({ ...snapshot, message: 'Outdated' })).toBe(false)
  expect(hydrateErrorEntry()).toBe(false)
  expect(inShort()).toEqual([
    [` ${long}`, 'error', 'error x'],
    ['Unknown', 'error', 'error x'],
  ])
})

test('text that comes just after the end goes on where it stopped, and the turn ends again', () => {
  const { startTurn, endTurn, hear, inShort } = converse()
  startTurn('Draw')
  hear(says('before'))
  endTurn('end_turn')
  // 500 ms is within the 15 seconds of grace, so the text re-opens the turn, which closes again
  // 600 ms later.
  vi.advanceTimersByTime(500)
  hear(says(' after'))
  expect(inShort()).toEqual([['Draw', 'streaming', 'text before after']])
  vi.advanceTimersByTime(600)
  expect(inShort()).toEqual([['Draw', 'completed', 'text before after']])
  // The grace counts from the second end; one millisecond past 15,000 the text is dropped.
  vi.advanceTimersByTime(15_001)
  hear(says(' too late'))
  expect(inShort()).toEqual([['Draw', 'completed', 'text before after']])
})

test('a turn that was ended for want of an end takes the rest of its past', () => {
  const { endTurn, currentTurn, hear, inShort } = converse()
  hear(user('Draw', past), says('before', past))
  // Set by hand in place of a synthetic end. Without it the replayed turn would close again after
  // 0 ms instead of 3,000.
  currentTurn.value!.syntheticEnded = true
  endTurn('end_turn')
  hear(says(' after', past))
  vi.advanceTimersByTime(2_999)
  expect(inShort()).toEqual([['Draw', 'streaming', 'text before after']])
  vi.advanceTimersByTime(1)
  expect(inShort()).toEqual([['Draw', 'completed', 'text before after']])
})

test('a question that comes after the end is still asked', () => {
  const { startTurn, endTurn, hear, inShort } = converse()
  startTurn('Draw')
  endTurn('end_turn')
  // A late question makes the last turn current again without the closing timer, so the turn stays
  // 'waiting_user'.
  hear(structuredClone(asks))
  expect(inShort()).toEqual([['Draw', 'waiting_user', 'Which? waiting']])
})
