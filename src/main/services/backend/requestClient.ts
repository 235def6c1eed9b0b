import { backendUrl, withQuery } from '../../../shared/backendUrl'
import { NETWORK_ERROR_MESSAGE } from '../../../shared/errors'
import { markAuthExpired } from '../http/authExpired'
import { isWebPage } from '../http/isWebPage'
import { mainHttpRequest } from '../http/mainHttpRequest'

interface BackendConfig {
  apiUrl: string
  getToken: () => Promise<string> | string
}

let config: BackendConfig = { apiUrl: '', getToken: () => '' }

/** Each area of the host sends its requests through here, not the sandbox alone. */
export function setSandboxRequestConfig(fields: Partial<BackendConfig>): void {
  config = { ...config, ...fields }
}

/** `status` is the HTTP status, `code` the backend's own; callers tell failures apart by them. */
class BackendError extends Error {
  constructor(
    message: string,
    readonly details: { status?: number; code?: number | string },
  ) {
    super(message)
  }
  get status() {
    return this.details.status
  }
  get code() {
    return this.details.code
  }
}

function unwrap(body: unknown): unknown {
  if (typeof body !== 'object' || body === null || !('code' in body)) return body
  const { code, data, msg } = body as { code: number | string; data?: unknown; msg?: string }
  if (code !== 0) throw new BackendError(msg || '系统错误', { code })
  return data ?? body
}

async function send(request: {
  method: 'GET' | 'POST'
  path: string
  body?: string
  timeoutMs?: number
}): Promise<unknown> {
  const token = await config.getToken()
  const result = await mainHttpRequest({
    url: backendUrl(config.apiUrl, request.path),
    method: request.method,
    headers: {
      ...(request.method === 'POST' && { 'Content-Type': 'application/json' }),
      ...(token && { Authorization: token }),
    },
    label: 'sandbox-api',
    ...(request.body !== undefined && { body: request.body }),
    ...(request.timeoutMs !== undefined && { timeoutMs: request.timeoutMs }),
  })
  if (result.status === 401) {
    markAuthExpired(`sandbox-api-${request.method.toLowerCase()}`, token)
    throw new BackendError('登录已过期，请重新登录', { status: 401 })
  }
  if (result.status < 200 || result.status > 299)
    throw new BackendError(result.error || `请求失败（${result.status}）`, {
      status: result.status,
    })
  if (isWebPage(result.data)) throw new BackendError(NETWORK_ERROR_MESSAGE, {})
  return unwrap(result.data)
}

/** The caller states the reply's form; the backend's contract vouches for it. */
export function post<T>(request: { url: string; data?: object; timeoutMs?: number }): Promise<T> {
  return send({
    method: 'POST',
    path: request.url,
    body: request.data && JSON.stringify(request.data),
    timeoutMs: request.timeoutMs,
  }) as Promise<T>
}

export function get<T>(request: { url: string; params?: Record<string, unknown> }): Promise<T> {
  return send({ method: 'GET', path: withQuery(request.url, request.params) }) as Promise<T>
}
