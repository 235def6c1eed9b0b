import { getShell } from '../../shell'
import { getAppEnv, getAppVersion } from '../services/config/appConfig'
import { isDebugMode, setDebugMode } from '../services/config/debugMode'
import { getDeviceId } from '../services/config/deviceId'
import { generateTestSkill } from '../services/skills/generateTestSkill'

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
