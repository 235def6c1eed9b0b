import { backendUrl, withQuery } from '../../../shared/backendUrl'
import { extractBusinessError } from '../../../shared/businessError'
import type { HttpResponse } from '../../../shared/http'
import { log } from '../text/hostLog'
import { generateFakeId } from './anonymousId'
import { backendAddress } from './backendAddress'
import { failureToast } from './failureText'
import { loadAuthData } from './mirrors'
import { safeStringify } from './safeStringify'

export interface BackendRequest {
  path: string
  data?: Record<string, unknown>
  method?: 'GET' | 'POST'
  /** Failures show no toast. */
  silent?: boolean
  label?: string
  /** Sent in place of the token in page storage, which may be an earlier one. */
  token?: string
}

const UNAUTHORIZED = 'UNAUTHORIZED'

/** The user's token, or the device's own while nobody is signed in. */
export const getAuthToken = (): string => loadAuthData()?.token ?? generateFakeId()

function checkStatus({ status, data, error }: HttpResponse, token: string): void {
  if (status === 401) {
    // Whoever signed in anew meanwhile is not signed out by the refusal of the old token.
    if ([undefined, token].includes(loadAuthData()?.token))
      window.EventBus?.emit(window.Events?.AUTH_LOGOUT ?? 'auth:logout')
    throw Object.assign(new Error(UNAUTHORIZED), { status })
  }
  if (error || status >= 400)
    throw new Error(extractBusinessError(data) || error || `请求失败：HTTP ${status}`)
}

const line = (...parts: Array<string | false | undefined>) => log(parts.filter(Boolean).join(' | '))

/** Sends a request to the backend through the host; every failure is logged, told once and thrown. */
export async function sendRequest(request: BackendRequest): Promise<HttpResponse<any>> {
  const { path, data, method = 'POST', silent = false, label = '' } = request
  const base = await backendAddress()
  if (!base) {
    const message = `请求失败：${label || path} 的 baseUrl 未配置，请检查 config.json`
    log(`[API] ✘ ${message}`)
    if (!silent) window.showToast?.(message, 'error')
    throw new Error(message)
  }

  const started = Date.now()
  const id = Math.random().toString(36).slice(2, 8)
  const tag = label ? `[API][${label}][${id}]` : `[API][${id}]`
  const address = backendUrl(base, path)
  const url = method === 'GET' ? withQuery(address, data) : address
  const token = request.token || getAuthToken()
  const params = data && `params=${safeStringify(data)}`
  const elapsed = () => `${Date.now() - started}ms`
  log(`${tag} ⟶ ${method} ${path}`)
  try {
    const reply = await window.api.httpRequest({
      url,
      method,
      headers: { 'Content-Type': 'application/json', Authorization: token },
      body: method === 'POST' && data ? JSON.stringify(data) : undefined,
      credentials: true,
    })
    line(
      `${tag} ⟵ ${method} ${url}`,
      `status=${reply.status}`,
      elapsed(),
      params,
      reply.data !== undefined && `resp=${safeStringify(reply.data)}`,
      reply.error && `error=${reply.error}`,
    )
    checkStatus(reply, token)
    return reply
  } catch (thrown) {
    const { message, stack } = thrown instanceof Error ? thrown : new Error('请求失败')
    const trace = stack?.split('\n').slice(0, 3).join(' > ')
    line(
      `${tag} ✘ ${method} ${url} FAILED`,
      elapsed(),
      params,
      `error=${message}`,
      trace && `stack=${trace}`,
    )
    if (!silent && message !== UNAUTHORIZED)
      window.showToast?.(failureToast(message, label), 'error')
    throw thrown
  }
}
