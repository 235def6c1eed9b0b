import { getShell } from '../../../shell'
import { generateTestSkill } from '../skills/generateTestSkill'
import { getAppEnv, getAppVersion } from './appConfig'
import { isDebugMode, setDebugMode } from './debugMode'
import { getDeviceId } from './deviceId'

let logDir = ''

export function setDevServiceConfig(fields: { logDir?: string }): void {
  logDir = fields.logDir ?? logDir
}

export const devService = {
  getDeviceInfo: async () => ({
    deviceId: getDeviceId(),
    appVersion: getAppVersion(),
    env: getAppEnv(),
    platform: process.platform,
    arch: process.arch,
    shellVersion: getShell().version,
    logDir,
  }),
  getDebugMode: async () => isDebugMode(),
  async setDebugMode(enabled: boolean) {
    setDebugMode(enabled)
    return { success: true }
  },
  generateTestSkill,
}
