import { SERVICE_DESCRIPTORS } from '../../../shared/serviceDescriptors'
import type { HostService } from '../ipc/registry'
import { notAvailableYet } from '../pending/notAvailableYet'
import { reportBusiness, reportError } from '../report'
import { announceExpiredSignIn } from './authExpiry'
import { getZuvRuntimeCapability, prewarmLocalRuntime, retryLocalRuntime } from './localRuntime'
import { applySandboxServiceConfig } from './serviceConfig'
import type { SandboxServiceConfig } from './serviceConfig'

export { setSandboxAuthConfig } from './authReaders'

export function setSandboxServiceConfig(fields: Partial<SandboxServiceConfig>): void {
  applySandboxServiceConfig(fields)
  announceExpiredSignIn()
}

const pending: HostService = Object.fromEntries(
  SERVICE_DESCRIPTORS.sandbox.map((name) => [name, async () => notAvailableYet(`sandbox:${name}`)]),
)

export const sandboxService = {
  ...pending,
  reportBusiness: async (event: Parameters<typeof reportBusiness>[0]) => reportBusiness(event),
  reportError: async (report: Parameters<typeof reportError>[0]) => reportError(report),
  getZuvRuntimeCapability,
  retryLocalRuntime,
  prewarmLocalRuntime,
}

export async function disposeSandboxService(): Promise<void> {}
