import type { BusinessEnvelope, HttpResponse } from '../../../shared/http'
import { log } from '../text/hostLog'
import { isLoggedIn } from './mirrors'
import type { UserRecord } from './mirrors'
import { getAuthToken, sendRequest } from './request'
import type { BackendRequest } from './request'

/** What a business reply carries; a code other than the number 0 is a failure. */
function unwrap({ data: reply }: HttpResponse<BusinessEnvelope>, request: BackendRequest): any {
  const tag = `[API][${request.label || request.path}] ✘`
  // An empty body arrives as an empty text.
  if (reply === undefined || reply === null || (reply as unknown) === '') {
    log(`${tag} 无响应数据`)
    throw new Error('请求失败：无响应数据')
  }
  const { code, data, msg } = reply
  if (code !== undefined && code !== null && code !== 0) {
    const message = msg || '请求失败'
    log(`${tag} 业务错误: code=${code} msg=${message}`)
    if (!request.silent) window.showToast?.(message, 'error')
    throw new Error(message)
  }
  return data ?? reply
}

const send = async (request: BackendRequest) => unwrap(await sendRequest(request), request)

/** Asks also without a sign-in; the backend then answers for the device. */
export const getUserInfo = (silent = false, tokenOverride?: string): Promise<UserRecord> =>
  send({
    path: '/token/v1/userinfo',
    data: { token: tokenOverride || getAuthToken() },
    token: tokenOverride,
    silent,
    label: '获取用户信息',
  })

export async function zobrinRequest(
  path: string,
  data?: Record<string, unknown>,
  method: 'GET' | 'POST' = 'POST',
  silent = false,
  label = '',
): Promise<any> {
  if (!isLoggedIn()) {
    const message = '未登录，跳过业务请求'
    log(`[API][${label || path}] ✘ ${message}`)
    throw new Error(message)
  }
  return send({ path, data, method, silent, label })
}
