import type { ShellWindow } from '../../../shell'

export interface SandboxServiceConfig {
  /** Target of every push event of the sessions. */
  getMainWindow: () => ShellWindow | undefined
}

let config: SandboxServiceConfig = { getMainWindow: () => undefined }

export function applySandboxServiceConfig(fields: Partial<SandboxServiceConfig>): void {
  config = { ...config, ...fields }
}

export const getMainWindow = () => config.getMainWindow()
