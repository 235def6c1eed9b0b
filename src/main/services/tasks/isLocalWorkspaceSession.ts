import { statSync } from 'node:fs'
import { getShell } from '../../../shell'
import { providerRegistry } from '../sandbox/orchestrator/providerRegistry'
import { livesInCloud } from '../sandbox/sessionKinds'
import { resolveSessionWorkspace } from './sessionWorkspace'

/** Whether a session's files lie on this machine, also before the session is open. */
export function isLocalWorkspaceSession(sessionKey: string): boolean {
  if (!sessionKey) return false
  const provider = providerRegistry.getSessionProvider(sessionKey)
  if (provider) return provider === 'local'
  try {
    const workspace = resolveSessionWorkspace(getShell().paths.userData, sessionKey)
    return statSync(workspace).isDirectory() && !livesInCloud(sessionKey)
  } catch {
    return false
  }
}
