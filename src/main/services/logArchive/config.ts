/**
 * Holds the settings of the log archive for the whole process, with defaults until the host sets
 * them. Packing is refused while the log folder is empty.
 */
const MIB = 1024 * 1024

export interface LogArchiveConfig {
  logDir: string
  appName: string
  appVersion: string
  env: string
  deviceId: string
  extraLogDirs: string[]
  maxAgeDays: number
  maxFileBytes: number
  maxTotalBytes: number
  keepArchives: number
}

let config: LogArchiveConfig = {
  logDir: '',
  appName: 'app',
  appVersion: '',
  env: '',
  deviceId: '',
  extraLogDirs: [],
  maxAgeDays: 7,
  maxFileBytes: 50 * MIB,
  maxTotalBytes: 400 * MIB,
  keepArchives: 5,
}

export function setLogArchiveConfig(fields: Partial<LogArchiveConfig>): void {
  // Makes a new object, so a run that already took the settings keeps them unchanged to its end.
  config = { ...config, ...fields }
}

export const logArchiveConfig = () => config
