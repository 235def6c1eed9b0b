import type { ShellWindow } from '../../../shell'

interface UpdaterServiceConfig {
  apiUrl: string
  /** Whoever is not signed in may ask for updates too. */
  anonymousToken?: string
  getMainWindow(): ShellWindow | undefined
}

let config: UpdaterServiceConfig = { apiUrl: '', getMainWindow: () => undefined }

export function setUpdaterServiceConfig(next: UpdaterServiceConfig): void {
  config = next
}

export const getUpdaterConfig = () => config
