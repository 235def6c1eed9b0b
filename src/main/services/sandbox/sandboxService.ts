import type { OneShotRequest, RuntimeUpdateRequest } from '../../../shared/hostServices'
import { onAccountLeft } from '../auth/accountLeft'
import { announceExpiredSignIn } from '../auth/expiry'
import { prewarmLocalRuntime } from '../localRuntime/warmup'
import { reportBusiness, reportError } from '../report'
import { updateRuntime } from './backend/conversationApi'
import { listCheckpoints } from './checkpoints/listCheckpoints'
import { recreateSession } from './checkpoints/recreateSession'
import { localFilesOf } from '../tasks/localFiles/workspaceFiles'
import { clientMethods } from './clientMethods'
import { createFileMethods } from './files/fileMethods'
import { localMethods } from './localMethods'
import { runOneShotPrompt } from './oneShot/runOneShotPrompt'
import { providerRegistry } from './orchestrator/providerRegistry'
import { applySandboxServiceConfig, getMainWindow } from './serviceConfig'
import type { SandboxServiceConfig } from './serviceConfig'
import { disposeSandboxService, sessionMethods } from './sessionMethods'
import { getSessionFor } from './sessionRegistry'

export { setSandboxAuthConfig } from './authReaders'
export { disposeSandboxService }

export function setSandboxServiceConfig(fields: Partial<SandboxServiceConfig>): void {
  applySandboxServiceConfig(fields)
  announceExpiredSignIn(getMainWindow)
  onAccountLeft(() => void disposeSandboxService())
}

const fileMethods = createFileMethods({ clientOf: getSessionFor, localFilesOf })

/** The one entrance to agent sessions, for every screen. */
export const sandboxService = {
  ...clientMethods,
  ...sessionMethods,
  ...fileMethods,
  ...localMethods,
  listCheckpoints,
  recreateSession,

  updateRuntime: async (request: RuntimeUpdateRequest) =>
    providerRegistry.isLocalSandbox(request?.sandbox_id) ? {} : updateRuntime(request),

  runOneShot: (request: OneShotRequest) => runOneShotPrompt(request.promptText, request.options),

  reportBusiness: async (event: Parameters<typeof reportBusiness>[0]) => reportBusiness(event),
  reportError: async (report: Parameters<typeof reportError>[0]) => reportError(report),
  prewarmLocalRuntime,
}
