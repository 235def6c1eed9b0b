/*
 * Feeds hand-made runtime items through a new adapter for each case and compares a short form of
 * what comes out. The builders at the top make events, stream pieces and snapshots with just the
 * fields a case needs, and `told` boils each notification down to its kind and one telling value.
 * The cases cover fields that may be absent or stand in different places, and text that arrives
 * twice.
 */
import { expect, test } from 'vitest'
import type { FollowItem } from '../../../../shared/localRuntime'
import { createZuvNotificationAdapter } from './notificationAdapter'

/**
 * Turn and step are 0 unless `data` says otherwise, so events built without them belong to the
 * same step.
 */
const event = (type: string, data: object) =>
  ({
    type: 'event',
    event: { type, seq: 1, time: 1, data: { turn: 0, step: 0, ...data } },
  }) as never
const piece = (text: string) =>
  ({
    type: 'assistant-stream',
    frame: { type: 'chunk', attemptId: 'a', revision: 1, chunk: { type: 'text-delta', text } },
  }) as FollowItem
const past = (contextPressure: object, ...records: object[]) =>
  ({ type: 'snapshot', records, projections: { values: { contextPressure } } }) as never
const answer = (text: string) => [{ type: 'text', text }]
const call = event('tool/call', { callId: 'c', name: 'edit', arguments: '{"file_path":"a.md"}' })
/**
 * The call's id stands only inside `message` here, so these cases also exercise the fallback for a
 * result without its own `callId`.
 */
const result = (meta?: object, isError = false) =>
  event('tool/result', { message: { toolCallId: 'c', content: [], isError }, meta })
const ended = (reason: object) => event('turn/end', { reason: { kind: 'error', ...reason } })

const words = { agent_message_chunk: 'says', __spindrel_session_end_turn: 'ends' }

/** What the page is told, in a word or two each. */
function told(items: FollowItem[]): unknown[] {
  const adapt = createZuvNotificationAdapter()
  return items.flatMap(adapt).map(({ update, _meta }) => {
    const {
      sessionUpdate: kind,
      content,
      locations,
      used,
      stopReason,
    } = update as never as {
      sessionUpdate: keyof typeof words
      [field: string]: unknown
    }
    // Only text content has a `text` field; the content list of a tool result gives `undefined`,
    // which lets its locations show instead.
    const text = (content as { text?: string } | undefined)?.text
    const message = _meta?.['spindrel-ext']?.message
    // The first value present wins, and `filter` removes a missing one, which is why the history
    // reset appears as a single word.
    return [words[kind] ?? kind, text ?? locations ?? used ?? stopReason ?? message].filter(Boolean)
  })
}

// In the case of the past, the attempt and the first message are both step 0:0, so the attempt is
// skipped and `Hi` is told once; `there` belongs to 0:1. Usage is 7, as `projectedTokens` goes
// before `pressureTokens`.
test.each<[string, FollowItem[], unknown[]]>([
  [
    'an answer that names no attempt',
    [event('assistant/message', { message: { content: answer('Hi') } })],
    [['says', 'Hi']],
  ],
  [
    'one that was streamed before',
    [piece('Hi'), event('assistant/message', { content: answer('Hi') })],
    [['says', 'Hi']],
  ],
  [
    'a past in which an answer stands twice',
    [
      past(
        { projectedTokens: 7, pressureTokens: 5, contextWindow: 10 },
        event('assistant/attempt', { stream: [{ chunk: { type: 'text-delta', text: 'Hi' } }] }),
        event('assistant/message', { content: answer('Hi') }),
        event('assistant/message', { step: 1, content: answer('there') }),
      ),
    ],
    [['__spindrel_history_reset'], ['usage_update', 7], ['says', 'Hi'], ['says', 'there']],
  ],
  [
    'the files that a tool has really changed',
    [call, result({ path: 'b.md', diffs: [{ path: 'b.md' }, { path: 'c.md' }] })],
    [
      ['tool_call', [{ path: 'a.md' }]],
      ['tool_call_update', [{ path: 'b.md' }, { path: 'c.md' }]],
    ],
  ],
  [
    'the file that a tool failed to change',
    [call, result(undefined, true)],
    [
      ['tool_call', [{ path: 'a.md' }]],
      ['tool_call_update', [{ path: 'a.md' }]],
    ],
  ],
  [
    'a failure that has only a code',
    [ended({ error: { code: 'E42' } })],
    [
      ['session_info_update', '运行时错误（code: E42）'],
      ['ends', 'error'],
    ],
  ],
  [
    'a failure in plain words',
    [ended({ failure: ' Out of credit ' })],
    [
      ['session_info_update', 'Out of credit'],
      ['ends', 'error'],
    ],
  ],
])('a runtime of another make is understood: %s', (_name, items, expected) => {
  expect(told(items)).toEqual(expected)
})
