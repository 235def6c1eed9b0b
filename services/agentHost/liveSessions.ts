import { randomUUID } from 'node:crypto'
import type { QuestionOutcome } from '../../src/shared/session'
import { createLiveSession } from './liveSession'
import type { LiveSession, LiveSessionOptions } from './liveSession'
import { isStoredSession } from './sessionStore'

/** The sessions of all sandboxes. A caller has to know the sandbox, for which alone it has a token. */
export function createLiveSessions(parts: Omit<LiveSessionOptions, 'id' | 'sandboxId'>) {
  const sessions = new Map<string, LiveSession>()

  function open(sandboxId: string, id: string): LiveSession {
    const session = createLiveSession({ id, sandboxId, ...parts })
    sessions.set(id, session)
    return session
  }

  function findLive(sandboxId: string, id: string): LiveSession | undefined {
    const known = sessions.get(id)
    return known?.sandboxId === sandboxId ? known : undefined
  }

  return {
    findLive,
    /** Also one from before a restart. */
    find(sandboxId: string, id: string): LiveSession | undefined {
      const known = findLive(sandboxId, id)
      if (known) return known
      const isStored = isStoredSession(parts.sandboxes.sessionsOf(sandboxId), id)
      return isStored ? open(sandboxId, id) : undefined
    },
    create(sandboxId: string, systemPrompt = ''): LiveSession {
      const session = open(sandboxId, `ses-${randomUUID().slice(0, 12)}`)
      session.configure({ systemPrompt })
      return session
    },
    /** Answers whether any session of the sandbox waits for this. */
    answerQuestion: (sandboxId: string, questionId: string, outcome: QuestionOutcome): boolean =>
      [...sessions.values()].some(
        (session) => session.sandboxId === sandboxId && session.answer(questionId, outcome),
      ),
  }
}
