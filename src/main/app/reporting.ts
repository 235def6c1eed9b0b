import os from 'node:os'
import { getCurrentUserRecord, getLoggedUserId } from '../services/auth/signedIn'
import { getAppConfig, getAppEnv, getAppVersion } from '../services/config/appConfig'
import { getDeviceId } from '../services/config/deviceId'
import { hostLog } from '../services/log/hostLog'
import { initYarrinReporter, reportBusiness } from '../services/report'

const LOG_SERVICE_PATH = '/tracklog'

function readUserContext() {
  const user = getCurrentUserRecord()
  const first = (...names: string[]) =>
    String(names.map((name) => user[name]).find((value) => value != null) ?? '')
  return {
    userId: getLoggedUserId(),
    userName: first('UserName', 'username'),
    schoolId: first('school_id'),
    schoolName: first('SchoolName', 'school_name'),
    roleId: first('RoleId', 'role_id'),
    userLabel: first('UserLabel', 'user_label'),
  }
}

/** The region is a host name, unless the configuration names the whole endpoint. */
export function startReporting(): void {
  const { enabled, region, topicId, endpoint } = getAppConfig().yarrin ?? {}
  if (enabled === false || !region || !topicId)
    return hostLog.info('[YARRIN] 未配置或已禁用，跳过初始化')
  initYarrinReporter({
    endpoint: endpoint || `https://${region}${LOG_SERVICE_PATH}`,
    topicId,
    deviceId: getDeviceId(),
    appVersion: getAppVersion(),
    getUserContext: readUserContext,
  })
  hostLog.info(`[YARRIN] 客户端日志上报已启用，region: ${region} topic: ${topicId}`)
  reportBusiness({
    name: 'app_launch',
    status: 'success',
    launch_ms: Math.round(process.uptime() * 1000),
    env: getAppEnv(),
    os_version: `${process.platform} ${os.release()}`,
    app_version: getAppVersion(),
  })
}
