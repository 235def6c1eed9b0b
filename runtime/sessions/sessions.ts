import { endBrokenTurn } from '../../agent'
import type { StopReason } from '../../agent'
import type { ZuvCalls, ZuvContentBlock, ZuvSessionRow } from '../../src/shared/localRuntime'
import type { SessionNote, SessionStore } from '../storage/sessionStore'
import { takeWriteHandle } from '../storage/writeHandle'
import { createDelegate } from './delegate'
import { createLiveSession } from './liveSession'
import type { LiveSession, Surroundings } from './liveSession'
import { noteOf } from './noteOf'

const PAGE_LENGTH = 200
/** Names no service: the page would show a service's failure in place of what was said so far. */
const CUT_OFF = '程序在这一轮完成之前退出了'

/** The sessions of this home; one is in memory while it works or is looked at. */
export function createSessions(store: SessionStore, surroundings: Surroundings) {
  const live = new Map<string, { session: LiveSession; release(): void }>()

  /** Lists tell an older state when it fails, as on a full disk; the session itself goes on. */
  function keepNote(id: string, note: SessionNote): void {
    try {
      store.keepNote(id, note)
    } catch (error) {
      console.error(`The note of a session can't be written: ${(error as Error).message}`)
    }
  }

  function load(id: string): LiveSession {
    const { header, transcript, memory } = store.open(id)
    endBrokenTurn(transcript, CUT_OFF)
    return createLiveSession({
      ...surroundings,
      header,
      transcript,
      memory,
      onChange: () => keepNote(id, noteOf(header, transcript.records)),
      ...(!header.parentSessionId && { delegate: createDelegate(sessions, id) }),
    })
  }

  function letGo(id: string): void {
    const known = live.get(id)
    if (!known?.session.isIdle()) return
    live.delete(id)
    surroundings.pressures.forget(id)
    known.release()
  }

  const toRow = ({ id, note }: ReturnType<SessionStore['list']>[number]): ZuvSessionRow => ({
    id,
    ...(note ?? { title: '', cwd: '', updatedAt: 0, blank: false }),
    running: live.get(id)?.session.isRunning() ?? false,
  })

  const sessions = {
    create: store.create,

    open(id: string): LiveSession {
      const known = live.get(id)
      if (known) return known.session
      const release = takeWriteHandle(store.find(id))
      try {
        const session = load(id)
        live.set(id, { session, release })
        return session
      } catch (error) {
        release()
        throw error
      }
    },

    /** Answers with the end of the turn; throws for a message that can't be taken. */
    prompt: (id: string, content: ZuvContentBlock[]): Promise<StopReason> =>
      sessions
        .open(id)
        .prompt(content)
        .finally(() => letGo(id)),

    follow(id: string, ...hear: Parameters<LiveSession['follow']>): () => void {
      const stop = sessions.open(id).follow(...hear)
      return () => {
        stop()
        letGo(id)
      }
    },

    list(cursor = ''): ZuvCalls['session/list']['value'] {
      const all = store.list().toSorted((a, b) => (a.id < b.id ? -1 : 1))
      const rest = all.filter(({ id }) => id > cursor)
      const rows = rest.slice(0, PAGE_LENGTH).map(toRow)
      return {
        sessions: rows,
        ...(rest.length > PAGE_LENGTH && { nextCursor: rows.at(-1)!.id }),
      }
    },

    releaseAll: () => live.forEach(({ release }) => release()),
  }
  return sessions
}

export type Sessions = ReturnType<typeof createSessions>
