import { toRaw } from 'vue'
import type { ChatHistoryCache } from '../../../../shared/hostServices'
import type { ChatTurn } from '../../chatTurn'
import { isUnanswered, readSettled } from './cacheableTurn'

/** What a replay makes anew each time, and nobody looks for in a stored turn. */
const REPLAYED_FIELDS = new Set([
  'id',
  'createdAt',
  'startedAt',
  'endedAt',
  'durationMs',
  'lastUpdateAt',
  'lastContentActivityAt',
  'syntheticEnded',
])

const withoutReplayedFields = (text: string) =>
  JSON.stringify(JSON.parse(text), (key, value: unknown) =>
    REPLAYED_FIELDS.has(key) ? undefined : value,
  )

/** A replayed turn need not be stored again when it says what the stored one does. */
const isStored = ({ isHistory }: ChatTurn, text: string, stored: string | undefined) =>
  text === stored ||
  (isHistory &&
    stored !== undefined &&
    withoutReplayedFields(text) === withoutReplayedFields(stored))

/**
 * Stores a conversation, and afterwards only what has changed of it.
 * @param mayWrite asked before each request
 */
export function createStoredTurns(mayWrite: () => boolean) {
  let revision: string | undefined
  /** The turns as the host has them, or as a replay has repeated them. */
  let texts: string[] = []

  function remember(cached: ChatHistoryCache | null): void {
    revision = cached?.revision
    texts = revision ? cached!.turns.map((turn) => JSON.stringify(turn)) : []
  }

  /** Tells whether the host has them all. */
  async function send(taskId: string, now: string[], changed: number[]): Promise<boolean> {
    const { chatCache } = window.api
    const next = crypto.randomUUID()
    const after = revision
    // Until the host has answered, nobody knows what it has.
    revision = undefined
    const change = () => ({
      after: after!,
      revision: next,
      count: now.length,
      turns: Object.fromEntries(changed.map((place) => [place, readSettled(now[place]!)])),
    })
    const isKept =
      (after && (await chatCache.changeHistory(taskId, change()))) ||
      (mayWrite() &&
        (await chatCache.saveHistory(taskId, { turns: now.map(readSettled), revision: next })))
    if (isKept) revision = next
    return isKept
  }

  return {
    remember,
    /** Without a turn, the stored history stays as it is. */
    async save(taskId: string, shown: ChatTurn[]): Promise<void> {
      const turns = shown.filter((turn) => !isUnanswered(turn)).map(toRaw)
      if (!taskId || turns.length === 0) return
      const now = turns.map((turn) => JSON.stringify(turn))
      const changed = [...now.keys()].filter(
        (place) => !isStored(turns[place]!, now[place]!, texts[place]),
      )
      const isSame = revision && changed.length === 0 && now.length === texts.length
      if (isSame || (await send(taskId, now, changed))) texts = now
    },
  }
}
