import { backendUrl } from '../../../shared/backendUrl'
import type { BusinessEnvelope } from '../../../shared/http'
import { clearInspirationTokenSafely, getAuthToken } from './inspirationToken'

type Parameters = Record<string, string | number | boolean | null | undefined>

/** The whole reply: its fields stand beside `code`. */
export type Reply = BusinessEnvelope & Record<string, unknown>

/** The pocket's token has run out, or there is none: only a new authorisation helps. */
export class TokenRefused extends Error {}

/** Part of the name of every host that a test backend runs on. */
export const TEST_ENV_HOST_MARKER = 'apitest'

async function resolveApiBaseUrl(): Promise<string> {
  const { apiUrl } = await window.api.getAppConfig()
  if (!apiUrl?.trim()) throw new Error('后端地址未配置：无法从 config.json 读取 apiUrl')
  return apiUrl.trim()
}

/** By which the codes of experts differ. */
export const getCurrentEnv = (): Promise<'test' | 'prod'> =>
  resolveApiBaseUrl().then(
    (address) => (address.includes(TEST_ENV_HOST_MARKER) ? 'test' : 'prod'),
    () => 'prod',
  )

function withQuery(address: string, parameters: Parameters = {}): string {
  const given = Object.entries(parameters).filter(([, value]) => value != null)
  const query = new URLSearchParams(given.map(([name, value]) => [name, String(value)])).toString()
  return query ? `${address}${address.includes('?') ? '&' : '?'}${query}` : address
}

/** The reply of success; anything that is no business reply stays as it is. */
function unwrap(body: unknown): Reply {
  const reply = body as Reply
  if (!reply || typeof reply !== 'object' || !('code' in reply) || reply.code === 0) return reply
  throw Object.assign(new Error(reply.msg || '系统错误'), { code: reply.code })
}

interface Wanted {
  url: string
  params?: Parameters
  /** Makes it a POST. */
  data?: object
}

async function send({ url, params, data }: Wanted, token: string): Promise<Reply> {
  const address = withQuery(backendUrl(await resolveApiBaseUrl(), url), params)
  const response = await window.api.httpRequest({
    url: address,
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: token }) },
    ...(data && { method: 'POST', body: JSON.stringify(data) }),
    authScope: 'inspiration',
  })
  if (response.status === 401) {
    void clearInspirationTokenSafely(token)
    throw new TokenRefused('dido授权已失效，请重新扫码授权')
  }
  if (response.status < 200 || response.status >= 300)
    throw new Error(response.error || `请求失败（${response.status}）`)
  return unwrap(response.data)
}

/** In the name of whoever authorised the pocket, who need not be the signed-in user. */
export const request = {
  get: async (wanted: Omit<Wanted, 'data'>): Promise<Reply> => send(wanted, await getAuthToken()),
  post: async ({ data = {}, ...wanted }: Wanted): Promise<Reply> =>
    send({ ...wanted, data }, await getAuthToken()),
}

/** Reads what everybody may read: a refused token is left out, and doesn't stand in the way. */
export async function getPublic(wanted: Wanted): Promise<Reply> {
  const token = await getAuthToken()
  try {
    return await send(wanted, token)
  } catch (error) {
    if (token && error instanceof TokenRefused) return send(wanted, '')
    throw error
  }
}
