import type { BusinessEnvelope, HttpResponse } from '../../../shared/http'
import { log } from '../text/hostLog'
import { isLoggedIn } from './mirrors'
import type { UserRecord } from './mirrors'
import { getAuthToken, sendRequest } from './request'
import type { BackendRequest } from './request'

/** A code other than the number 0 is a failure. */
function checkReply(
  { data: reply }: HttpResponse<BusinessEnvelope>,
  request: BackendRequest,
): BusinessEnvelope {
  const tag = `[API][${request.label || request.path}] ✘`
  // An empty body arrives as an empty text.
  if (reply === undefined || reply === null || (reply as unknown) === '') {
    log(`${tag} 无响应数据`)
    throw new Error('请求失败：无响应数据')
  }
  const { code, msg } = reply
  if (code !== undefined && code !== null && code !== 0) {
    const message = msg || '请求失败'
    log(`${tag} 业务错误: code=${code} msg=${message}`)
    if (!request.silent) window.showToast?.(message, 'error')
    throw new Error(message)
  }
  return reply
}

const ask = async (request: BackendRequest) => checkReply(await sendRequest(request), request)

/** Answers what the reply carries. */
async function send(request: BackendRequest): Promise<any> {
  const reply = await ask(request)
  return reply.data ?? reply
}

function demandSignIn(label: string): void {
  if (isLoggedIn()) return
  const message = '未登录，跳过业务请求'
  log(`[API][${label}] ✘ ${message}`)
  throw new Error(message)
}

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
  demandSignIn(label || path)
  return send({ path, data, method, silent, label })
}

/** The whole reply, for those whose fields stand beside the code; failures show no toast. */
export async function zobrinReply(path: string, data: Record<string, unknown>): Promise<any> {
  demandSignIn(path)
  return ask({ path, data, silent: true })
}
