import { backendUrl, withQuery } from '../../shared/backendUrl'
import type { BusinessEnvelope, HttpResponse } from '../../shared/http'

type Parameters = Record<string, string | number | boolean | null | undefined>

/** A reply whose fields stand beside `code`. */
export type Reply = BusinessEnvelope & Record<string, unknown>

export interface Wanted {
  url: string
  params?: Parameters
  /** Makes it a POST. */
  data?: object
}

export async function resolveApiBaseUrl(): Promise<string> {
  const { apiUrl } = await window.api.getAppConfig()
  if (!apiUrl?.trim()) throw new Error('后端地址未配置：无法从 config.json 读取 apiUrl')
  return apiUrl.trim()
}

/** The token goes as it is, without a scheme before it; an empty one not at all. */
export async function sendToBackend(
  { url, params, data }: Wanted,
  token: string,
  authScope?: string,
): Promise<HttpResponse> {
  return window.api.httpRequest({
    url: withQuery(backendUrl(await resolveApiBaseUrl(), url), params),
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: token }) },
    ...(data && { method: 'POST', body: JSON.stringify(data) }),
    ...(authScope && { authScope }),
  })
}

/** The reply of success; anything that is no business reply stays as it is. */
export function unwrapReply(body: unknown): Reply {
  const reply = body as Reply
  if (!reply || typeof reply !== 'object' || !('code' in reply) || reply.code === 0) return reply
  throw Object.assign(new Error(reply.msg || '系统错误'), { code: reply.code })
}
