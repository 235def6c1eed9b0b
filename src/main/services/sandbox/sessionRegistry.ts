import { sendPushEvent } from '../ipc/push'
import { createSessionService } from './cloud/sessionService'
import type { CloudSessionClient } from './cloud/sessionService'
import { getMainWindow } from './serviceConfig'
import { DEFAULT_SESSION_KEY } from './sessionKey'

/** One cloud client for each session key. */
const clients = new Map<string, CloudSessionClient>()

export function getSessionFor(sessionKey?: string): CloudSessionClient {
  const key = sessionKey || DEFAULT_SESSION_KEY
  const known = clients.get(key)
  if (known) return known
  const client = createSessionService(
    {},
    {
      onModelsHydrated: (models, currentModelId) =>
        sendPushEvent(getMainWindow(), 'sandbox:models', { models, currentModelId }),
    },
  )
  clients.set(key, client)
  return client
}

/** The client of a key, without making one. */
export const knownSession = (sessionKey?: string) => clients.get(sessionKey || DEFAULT_SESSION_KEY)

/** Takes a client out of the registry; its connection is the caller's to end. */
export function takeSession(sessionKey?: string): CloudSessionClient | undefined {
  const client = knownSession(sessionKey)
  clients.delete(sessionKey || DEFAULT_SESSION_KEY)
  return client
}

export function takeAllSessions(): CloudSessionClient[] {
  const all = [...clients.values()]
  clients.clear()
  return all
}
