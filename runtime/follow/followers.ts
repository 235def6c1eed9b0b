import type { SessionRecord } from '../../agent'
import type { FollowItem, SessionEvent } from '../../src/shared/localRuntime'
import { createNarrator } from './narrator'

type Hear = (item: FollowItem) => void

/** Followers have read the thoughts already, and would show them twice; texts they know by the attempt. */
function withoutThoughts(event: SessionEvent): SessionEvent {
  if (event.type !== 'assistant/message') return event
  const content = event.data.message.content.filter(({ type }) => type === 'text')
  return { ...event, data: { ...event.data, message: { content } } }
}

/** Whoever follows a session: told its past when they come, and then what happens. */
export function createFollowers(sessionId: string, records: readonly SessionRecord[]) {
  const followers = new Set<Hear>()
  const narrator = createNarrator(sessionId)
  for (const record of records) narrator.tell(record)
  let revision = 0

  function snapshot(): FollowItem {
    const past = createNarrator(sessionId)
    const events = records
      .flatMap(past.tell)
      .flatMap((told) => (told.type === 'event' ? told.event : []))
    return {
      type: 'snapshot',
      records: [...events, ...past.unfinished()].map((event) => ({ type: 'event', event })),
      projections: { values: {} },
      assistantStream: { revision },
    }
  }

  return {
    isEmpty: () => followers.size === 0,
    add(hear: Hear): () => void {
      hear(snapshot())
      followers.add(hear)
      return () => followers.delete(hear)
    },
    tell(record: SessionRecord): void {
      for (const told of narrator.tell(record)) {
        const item: FollowItem =
          told.type === 'event'
            ? { type: 'event', event: withoutThoughts(told.event) }
            : { type: 'assistant-stream', frame: { ...told.frame, revision: ++revision } }
        for (const hear of followers) hear(item)
      }
    },
  }
}
