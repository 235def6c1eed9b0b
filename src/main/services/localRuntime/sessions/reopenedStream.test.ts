/*
 * Sends hand-made snapshots, events and pieces through a real registry and notification adapter,
 * and checks what the page is told when a stream breaks and is opened again. `follow` opens one
 * session and collects what the adapter returns, and the builders below it make the items. Events
 * are ordered by `seq` and pieces by `revision`, which count apart from each other. Reading `told`
 * empties the list, so an expectation covers only what came since the read before it.
 */
import { expect, test, vi } from 'vitest'
import type { AssistantFrame, FollowItem, SessionEvent } from '../../../../shared/localRuntime'
import type { SessionNotification } from '../../../../shared/session'
import { createZuvNotificationAdapter } from '../notifications/notificationAdapter'
import { createSessionRegistry } from './sessionRegistry'

/** A session's stream, with what the page is told of it. */
function follow({ isPastWanted = false } = {}) {
  // One adapter serves the session through all its reopenings: the tests expect it to remember
  // which text was shown, and to leave that out later.
  const adapt = createZuvNotificationAdapter()
  const told: SessionNotification[] = []
  const onTurnEnd = vi.fn()
  const registry = createSessionRegistry({
    onItem: (_, item) => void told.push(...adapt(item)),
    onTurnEnd,
    onContextPressure: () => {},
  })
  registry.openFollow('s', isPastWanted)
  return {
    onTurnEnd,
    hear: (item: FollowItem) => registry.handleFollowItem('s', item),
    reopen: () => registry.openFollow('s', false),
    /** What came since the last look. */
    told: () =>
      told.splice(0).map(({ update, _meta }) => {
        // An end of turn has no content, so its stop reason takes the place of the text. With
        // neither, the trim below leaves just the name, as in 'tool_call'.
        const { text = update.stopReason ?? '' } = (update.content ?? {}) as { text?: string }
        const isPast = _meta?.['spindrel-ext']?.mode === 'history'
        return `${isPast ? 'past ' : ''}${update.sessionUpdate} ${text}`.trim()
      }),
  }
}

const event = <T extends SessionEvent>(seq: number, type: T['type'], data: T['data']) =>
  ({ type: 'event', event: { type, seq, time: 0, data } }) as FollowItem & { type: 'event' }

/**
 * Shared by `writing` and `written`, with the same attempt id as in `piece`: by that id a whole
 * text is matched with the pieces shown before.
 */
const attempt = { turn: 0, step: 0, attemptId: 'a' }
const said = event(0, 'user/message', {
  turn: 0,
  source: { kind: 'user' },
  content: [{ type: 'text', text: 'Hi' }],
})
const writing = (seq: number, ...texts: string[]) =>
  event(seq, 'assistant/attempt', {
    ...attempt,
    stream: texts.map((text) => ({ chunk: { type: 'text-delta', text } })),
  })
const written = (seq: number, text: string) =>
  event(seq, 'assistant/message', { ...attempt, message: { content: [{ type: 'text', text }] } })
const call = event(7, 'tool/call', { turn: 0, callId: 'c', name: 'read', arguments: '{}' })
const end = event(9, 'turn/end', { turn: 0, reason: { kind: 'end_turn' } })

/**
 * `revision` is where the piece count stands at the snapshot; what is streamed afterwards must
 * count on from there.
 */
const snapshot = (revision: number, ...records: Array<FollowItem & { type: 'event' }>) =>
  ({
    type: 'snapshot',
    records,
    projections: { values: {} },
    assistantStream: { revision },
  }) as FollowItem
const piece = (revision: number, text: string): FollowItem => {
  const chunk = { type: 'text-delta', text } satisfies AssistantFrame['chunk']
  return { type: 'assistant-stream', frame: { type: 'chunk', attemptId: 'a', revision, chunk } }
}

test('a stream that broke goes on with what was missed of a text', () => {
  const { hear, told } = follow()
  ;[snapshot(0), said, piece(1, 'one '), piece(2, 'two ')].forEach(hear)
  // The live user message adds nothing to this list, whereas a past that is wanted does show it.
  expect(told()).toEqual(['agent_message_chunk one', 'agent_message_chunk two'])
  ;[snapshot(4, said, writing(4, 'one two ', 'three ')), piece(5, 'four')].forEach(hear)
  // `said` has seq 0, which was heard before, so only the record with seq 4 is passed on. Of its
  // 'one two three ' the first eight characters were shown, which leaves 'three '. Piece 5 then
  // follows the snapshot's revision 4.
  expect(told()).toEqual(['agent_message_chunk three', 'agent_message_chunk four'])
  hear(written(5, 'one two three four'))
  expect(told()).toEqual([])
})

test('an end that nobody heard is told with all that came before it', () => {
  const { hear, told, onTurnEnd } = follow()
  ;[snapshot(0), said, piece(1, 'one ')].forEach(hear)
  told()
  hear(snapshot(4, said, written(5, 'one two'), call, end))
  const missed = ['agent_message_chunk two', 'tool_call', '__spindrel_session_end_turn end_turn']
  expect(told()).toEqual(missed)
  expect(onTurnEnd).toHaveBeenCalledOnce()
  // The last seq is now 9, so the same snapshot holds nothing newer: no text is repeated and the
  // turn doesn't end twice.
  hear(snapshot(4, said, written(5, 'one two'), call, end))
  expect([told(), onTurnEnd.mock.calls.length]).toEqual([[], 1])
})

test('an end that nobody heard is that of its own turn, and not of the one after it', () => {
  const told: string[] = []
  const { openFollow, handleFollowItem } = createSessionRegistry({
    onItem: (_, item) => void (item.type === 'event' && told.push(item.event.type)),
    onTurnEnd: () => void told.push('over'),
    onContextPressure: () => {},
  })
  openFollow('s', false)
  const next = { ...said, event: { ...said.event, seq: 10 } }
  for (const item of [snapshot(0), said, snapshot(0, said, end, next)]) handleFollowItem('s', item)
  // The second snapshot brings seq 9 and 10 at once. 'over' must stand between them: if the hook
  // ran after all records were told, it would end the turn that message 10 has begun.
  expect(told).toEqual(['user/message', 'turn/end', 'over', 'user/message'])
})

test('a missing piece asks for the stream to be opened again', () => {
  const { hear, reopen, told } = follow()
  ;[snapshot(0), said, piece(1, 'one ')].forEach(hear)
  // After revision 1 only 2 would do within an answer. Piece 3 is refused without being told, so
  // its text comes from the snapshot instead.
  expect(hear(piece(3, 'three'))).toBe(false)
  // Opening again keeps the last seq and revision, without which the missed records couldn't be
  // told from the old ones.
  reopen()
  hear(snapshot(3, said, writing(3, 'one two three')))
  expect(told()).toEqual(['agent_message_chunk one', 'agent_message_chunk two three'])
})

test('a past that is wanted comes whole, and the answer that is being written goes on', () => {
  const { hear, told } = follow({ isPastWanted: true })
  ;[snapshot(1, said, writing(1, 'one ')), piece(2, 'two')].forEach(hear)
  // The snapshot goes to the adapter as a whole and comes out marked as history. Piece 2 follows
  // its revision 1 and is told live, without the mark.
  expect(told()).toEqual([
    'past __spindrel_history_reset',
    'past user_message_chunk',
    'past agent_message_chunk one',
    'agent_message_chunk two',
  ])
})

test('a runtime may count on before its first piece, and before another answer, but not within one', () => {
  const { hear, told } = follow()
  hear(snapshot(3, said))
  // The first piece after a snapshot may jump, here from 3 to 12. From then on each must be the
  // next: 13 is taken, but 15 leaves out 14 and is refused.
  expect([hear(piece(12, 'a')), hear(piece(13, 'b')), hear(piece(15, 'd'))]).toEqual([
    true,
    true,
    false,
  ])
  expect(told()).toEqual(['agent_message_chunk a', 'agent_message_chunk b'])
  // A start frame may jump as well, here from 13 to 40.
  const start = { type: 'start', attemptId: 'b', revision: 40 } as const
  expect(hear({ type: 'assistant-stream', frame: start })).toBe(true)
})
