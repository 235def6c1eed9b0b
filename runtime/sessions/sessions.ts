import { endBrokenTurn } from '../../agent'
import type { ZuvCalls, ZuvSessionRow } from '../../src/shared/localRuntime'
import type { Attachments } from '../attachments'
import type { Interactions } from '../interactions'
import type { Models } from '../models'
import type { SessionStore } from '../storage/sessionStore'
import { takeWriteHandle } from '../storage/writeHandle'
import { createLiveSession } from './liveSession'
import type { LiveSession } from './liveSession'

const PAGE_LENGTH = 200
const CUT_OFF = 'zuv host 意外退出，这一轮没有完成'

export interface SessionsOptions {
  store: SessionStore
  models: Models
  attachments: Attachments
  interactions: Interactions
}

/** The sessions of this home; one is in memory while it works or is looked at. */
export function createSessions(options: SessionsOptions) {
  const { store } = options
  const live = new Map<string, LiveSession & { release(): void }>()

  function open(id: string): LiveSession {
    const known = live.get(id)
    if (known) return known
    const release = takeWriteHandle(store.find(id))
    try {
      const opened = store.open(id)
      endBrokenTurn(opened.transcript, CUT_OFF)
      const note = store.keepNote.bind(undefined, id)
      const session = { ...createLiveSession({ ...options, ...opened, note }), release }
      live.set(id, session)
      return session
    } catch (error) {
      release()
      throw error
    }
  }

  function letGo(id: string): void {
    const session = live.get(id)
    if (!session?.isIdle()) return
    live.delete(id)
    session.release()
  }

  const toRow = ({ id, note }: ReturnType<SessionStore['list']>[number]): ZuvSessionRow => ({
    id,
    ...(note ?? { title: '', cwd: '', updatedAt: 0, blank: false }),
    running: live.get(id)?.isRunning() ?? false,
  })

  return {
    create: store.create,
    open,

    /** Its turn goes on when this has answered. */
    prompt(id: string, ...message: Parameters<LiveSession['prompt']>): void {
      void open(id)
        .prompt(...message)
        .finally(() => letGo(id))
    },

    follow(id: string, ...hear: Parameters<LiveSession['follow']>): () => void {
      const stop = open(id).follow(...hear)
      return () => {
        stop()
        letGo(id)
      }
    },

    list(cursor = ''): ZuvCalls['session/list']['value'] {
      const all = store.list().toSorted((a, b) => (a.id < b.id ? -1 : 1))
      const rest = all.filter(({ id }) => id > cursor)
      const sessions = rest.slice(0, PAGE_LENGTH).map(toRow)
      return {
        sessions,
        ...(rest.length > PAGE_LENGTH && { nextCursor: sessions.at(-1)!.id }),
      }
    },

    releaseAll: () => live.forEach(({ release }) => release()),
  }
}

export type Sessions = ReturnType<typeof createSessions>
