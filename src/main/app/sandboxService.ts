import type { OneShotRequest, RuntimeUpdateRequest } from '../../shared/hostServices'
import { onAccountLeft } from '../services/auth/accountLeft'
import { announceExpiredSignIn } from '../services/auth/expiry'
import { prewarmLocalRuntime } from '../services/localRuntime/warmup'
import { reportBusiness, reportError } from '../services/report'
import { updateRuntime } from '../services/sandbox/backend/conversationApi'
import { listCheckpoints } from '../services/sandbox/checkpoints/listCheckpoints'
import { recreateSession } from '../services/sandbox/checkpoints/recreateSession'
import { clientMethods } from '../services/sandbox/clientMethods'
import { createFileMethods } from '../services/sandbox/files/fileMethods'
import { runOneShotPrompt } from '../services/sandbox/oneShot/runOneShotPrompt'
import { providerRegistry } from '../services/sandbox/orchestrator/providerRegistry'
import { applySandboxServiceConfig, getMainWindow } from '../services/sandbox/serviceConfig'
import type { SandboxServiceConfig } from '../services/sandbox/serviceConfig'
import { disposeSandboxService, sessionMethods } from '../services/sandbox/sessionMethods'
import { getSessionFor } from '../services/sandbox/sessionRegistry'
import { localFilesOf } from '../services/tasks/localFiles/workspaceFiles'
import { localMethods } from './localMethods'

export { setSandboxAuthConfig } from '../services/sandbox/authReaders'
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
