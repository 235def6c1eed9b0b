import type { ControlItem, ContextPressure, FollowItem } from '../../../../shared/localRuntime'

interface RegistryHooks {
  /** A snapshot comes only when the past is wanted; what a break in the stream hid comes as events. */
  onItem(sessionId: string, item: FollowItem): void
  onTurnEnd(sessionId: string): void
  onContextPressure(sessionId: string, value: ContextPressure): void
}

interface Follow {
  isPastWanted: boolean
  /** Of the last event; undefined until the first snapshot. */
  lastSeq?: number
  /** Of the last piece that was streamed. */
  revision: number
  /** Pieces came since the snapshot; runtimes may count on before the first one. */
  isStreaming?: boolean
}

/** Reads what the runtime tells of its sessions, and knows how far each of them has been told. */
export function createSessionRegistry({ onItem, onTurnEnd, onContextPressure }: RegistryHooks) {
  const follows = new Map<string, Follow>()

  /** In order: what follows an end belongs to the next turn. */
  function tell(sessionId: string, item: FollowItem): void {
    onItem(sessionId, item)
    if (item.type === 'event' && item.event.type === 'turn/end') onTurnEnd(sessionId)
  }

  function takeSnapshot(
    sessionId: string,
    follow: Follow,
    item: FollowItem & { type: 'snapshot' },
  ): void {
    const { isPastWanted, lastSeq = Infinity } = follow
    const events = item.records.map(({ event }) => event)
    const missed = events.filter(({ seq }) => seq > lastSeq)
    follow.isPastWanted = false
    follow.isStreaming = false
    follow.revision = item.assistantStream.revision
    follow.lastSeq = events.at(-1)?.seq ?? -1
    if (!isPastWanted) for (const event of missed) tell(sessionId, { type: 'event', event })
    else {
      onItem(sessionId, item)
      if (missed.some(({ type }) => type === 'turn/end')) onTurnEnd(sessionId)
    }
  }

  return {
    /** Each time before its stream is opened. */
    openFollow(sessionId: string, isPastWanted: boolean): void {
      follows.set(sessionId, { revision: 0, ...follows.get(sessionId), isPastWanted })
    },

    closeFollow: (sessionId: string) => void follows.delete(sessionId),
    /** What a dead runtime left untold belongs to turns that failed with it. */
    reset: () => follows.clear(),

    /** False when pieces are missing: the stream must be opened again. */
    handleFollowItem(sessionId: string, item: FollowItem): boolean {
      const follow = follows.get(sessionId)
      if (!follow) return true
      if (item.type === 'snapshot') {
        takeSnapshot(sessionId, follow, item)
        return true
      }
      if (item.type === 'assistant-stream') {
        const { revision, type } = item.frame
        const mayJump = type === 'start' || !follow.isStreaming
        if (mayJump ? revision <= follow.revision : revision !== follow.revision + 1) return false
        follow.revision = revision
        follow.isStreaming = true
      } else follow.lastSeq = item.event.seq
      tell(sessionId, item)
      return true
    },

    handleControlItem(item: ControlItem): void {
      const told =
        item.type === 'baseline'
          ? Object.entries(item.value.projections).map(
              ([sessionId, { values }]) => [sessionId, values.contextPressure] as const,
            )
          : [[item.sessionId, item.value] as const]
      for (const [sessionId, value] of told) if (value) onContextPressure(sessionId, value)
    },
  }
}

export type SessionRegistry = ReturnType<typeof createSessionRegistry>
