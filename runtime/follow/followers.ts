/*
 * Passes a session's records and signs on to its followers. One narrator runs along with the
 * session and turns each record into events and stream frames; a newcomer gets the past retold by
 * a narrator of its own.
 */
import type { SessionRecord, Sign } from '../../agent'
import type { FollowItem } from '../../src/shared/localRuntime'
import { pressureIn } from './contextPressure'
import { createNarrator } from './narrator'
import type { Told } from './narrator'

type Hear = (item: FollowItem) => void

/** Whoever follows a session: told its past when they come, and then what happens. */
export function createFollowers(sessionId: string, records: readonly SessionRecord[]) {
  const followers = new Set<Hear>()
  const narrator = createNarrator(sessionId)
  // The answers are dropped: this only brings the turn, step and open attempt to where the session
  // stands.
  for (const record of records) narrator.tell(record)
  let revision = 0

  // The running narrator would count its turns twice if it told the past again. The records are
  // read anew each time, so a record has to be in that list for later followers to learn of it.
  function snapshot(): FollowItem {
    const past = createNarrator(sessionId)
    const events = records
      .flatMap(past.tell)
      .flatMap((told) => (told.type === 'event' ? told.event : []))
    // The last usage record counts, as each one replaces the one before.
    const contextPressure = records.map(pressureIn).findLast(Boolean)
    return {
      type: 'snapshot',
      records: [...events, ...past.unfinished()].map((event) => ({ type: 'event', event })),
      projections: { values: contextPressure ? { contextPressure } : {} },
      assistantStream: { revision },
    }
  }

  // The revision rises once for a frame and not for each follower. A snapshot with revision 7 is
  // thus followed by frame 8, and a gap can be noticed.
  function hand(told: Told): void {
    const item: FollowItem =
      told.type === 'event'
        ? told
        : { type: 'assistant-stream', frame: { ...told.frame, revision: ++revision } }
    for (const hear of followers) hear(item)
  }

  return {
    isEmpty: () => followers.size === 0,
    add(hear: Hear): () => void {
      hear(snapshot())
      followers.add(hear)
      return () => followers.delete(hear)
    },
    tell: (record: SessionRecord) => narrator.tell(record).forEach(hand),
    sign: (sign: Sign) => hand(narrator.sign(sign)),
  }
}
