import { normalizeTaskType } from '../../../shared/taskType'
import type { TaskType } from '../../../shared/taskType'
import { getChatSessionCoord } from './coords/coordStore'
import { getLocalSessions } from './coords/localSessions'
import { providerRegistry } from './orchestrator/providerRegistry'
import type { SessionClient } from './sessionClient'
import { getSessionFor, takeSession } from './sessionRegistry'

/** All sessions whose agents run in one place. */
export interface SessionKind {
  taskType: TaskType
  /** Makes the client when the session has none yet. */
  clientFor(sessionKey?: string): SessionClient
}

const cloudSessions: SessionKind = { taskType: 'cloud', clientFor: getSessionFor }

/** A local task that once had to go to the cloud has its files and its past there. */
export const livesInCloud = (sessionKey = '') =>
  getChatSessionCoord(sessionKey, 'cloud') !== null &&
  getChatSessionCoord(sessionKey, 'local') === null

/** For a session that is about to open. A local task runs in the cloud when this machine has no runtime. */
export const kindForTask = (taskType?: string, sessionKey?: string): SessionKind =>
  normalizeTaskType(taskType) === 'local' &&
  getLocalSessions().isAvailable() &&
  !livesInCloud(sessionKey)
    ? getLocalSessions()
    : cloudSessions

/** For a session that was opened before. */
export const kindOfSession = (sessionKey?: string): SessionKind =>
  providerRegistry.isLocalSession(sessionKey) ? getLocalSessions() : cloudSessions

/** The client of a session that ends now; nothing for one that never had any. */
export const takeClient = (sessionKey?: string): SessionClient | undefined =>
  providerRegistry.isLocalSession(sessionKey)
    ? getLocalSessions().clientFor(sessionKey)
    : takeSession(sessionKey)
