/*
 * Asks the backend whether a newer version exists and translates its reply into the result that
 * the page gets. The request goes out with the user's token and, if that is refused, once more
 * with the anonymous one. Only a 200 reply with an object in it is translated and reported; other
 * replies and thrown errors become failure results.
 */
import { backendUrl } from '../../../shared/backendUrl'
import { ANONYMOUS_TOKEN_PREFIX } from '../../../shared/constants'
import { isRecord } from '../../../shared/isRecord'
import type { UpdateCheckResult } from '../../../shared/update'
import { getAppName, getAppVersion } from '../config/appConfig'
import { mainHttpRequest } from '../http/mainHttpRequest'
import { hostLog } from '../log/hostLog'
import { reportBusiness } from '../report'
import { answering } from './answering'
import { getUpdaterConfig } from './config'

const isAnonymousToken = (token: string) => token.startsWith(ANONYMOUS_TOKEN_PREFIX)

/** Only macOS has packages for more than one processor. */
function describeMachine() {
  // On a Mac the real processor is sent, for example arm64, as the package depends on it.
  const isMac = process.platform === 'darwin'
  return { platform: isMac ? 'mac' : 'win', arch: isMac ? process.arch : 'x64' }
}

async function requestCheckUpdate(token: string, body: object) {
  const { apiUrl, anonymousToken = '' } = getUpdaterConfig()
  // An empty token is turned into undefined, so that no empty Authorization value is passed on.
  const send = (authorization: string, label: string) =>
    mainHttpRequest({
      url: backendUrl(apiUrl, '/scrivell/v1/qf/check_update'),
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: authorization || undefined },
      body: JSON.stringify(body),
      label,
    })
  const reply = await send(token, 'checkUpdate')
  // Only 401 leads to a second try. An anonymous token that is refused is not retried, since the
  // retry would be anonymous as well.
  if (reply.status !== 401 || isAnonymousToken(token)) return { reply, fallback: 'none' }
  const second = await send(anonymousToken, 'checkUpdate:anonymous')
  hostLog.info('[Update] 用户 token 已过期，已以匿名身份重试检查更新')
  // The second reply is final whatever its status; another 401 ends as a failure in checkUpdate.
  return { reply: second, fallback: 'anonymous' }
}

export const checkUpdate = (request?: { token?: string }): Promise<UpdateCheckResult> =>
  answering('检查更新', async () => {
    const version = getAppVersion()
    const { platform, arch } = describeMachine()
    hostLog.info(`[Update] 检查更新: version=${version} platform=${platform} arch=${arch}`)
    const body = { current_version: version, platform, arch, app_name: getAppName() }
    // Without a token the first request goes out unsigned, and a 401 then leads to the anonymous
    // one.
    const { reply, fallback } = await requestCheckUpdate(request?.token ?? '', body)
    const { status, data, error } = reply
    // A network that asks for a sign-in answers with a page of its own.
    if (status !== 200 || !isRecord(data))
      return { success: false, error: error || `请求失败 (${status})` }

    // Absent or null fields become false or an empty string, so the page can rely on the types;
    // has_update 1 becomes true.
    const result = {
      success: true as const,
      hasUpdate: Boolean(data.has_update),
      latestVersion: String(data.latest_version || ''),
      downloadUrl: String(data.download_url || ''),
      releaseNotes: String(data.release_notes || ''),
      forceUpdate: Boolean(data.force_update),
      currentVersion: version,
      arch,
    }
    // Reached only after a usable reply, so failed checks do not appear in this event.
    reportBusiness({
      name: 'update_check_result',
      has_update: result.hasUpdate,
      current_version: version,
      latest_version: result.latestVersion,
      force_update: result.forceUpdate,
      platform,
      arch,
      auth_fallback: fallback,
    })
    return result
  })
