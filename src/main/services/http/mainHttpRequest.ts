import type { HttpRequestParams, HttpResponse } from '../../../shared/http'
import { hostLog, isLogged } from '../log/hostLog'
import { reportRequest } from '../report'
import { auditHttpRequest } from './audit'
import { checkOutboundUrlResolved } from './outboundGuard'
import { followRedirects } from './redirects'
import { readReply } from './replyBody'
import { summarizeRuntimeUpdate } from './runtimeUpdateSummary'
import { forLog, maskSecrets, maskSensitiveHeaders } from './secretMasking'

const DEFAULT_TIMEOUT_MS = 15_000

/** Requests of the page; their debug lines would drown the others. */
export const PAGE_REQUEST_LABEL = 'ipc-proxy'

const sentHeaders = (headers: HttpRequestParams['headers']): Record<string, string> =>
  Object.fromEntries(
    Object.entries(headers ?? {}).filter((entry): entry is [string, string] => entry[1] != null),
  )

/** The first address is the caller's to judge. */
const judgeRedirect = (tag: string) => async (url: string) => {
  const check = await checkOutboundUrlResolved(url)
  if (check.ok) return
  hostLog.error(`${tag} 拦截非法重定向目标: ${check.reason}`)
  throw new Error(check.reason)
}

class LateReply extends Error {}

/** Aborts when the response head is late; the body may take its time. */
async function withHeadLimit<T>(ms: number, run: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const abort = new AbortController()
  const limit = new LateReply(`net.request timeout after ${ms}ms`)
  const timer = setTimeout(() => abort.abort(limit), ms)
  try {
    return await run(abort.signal)
  } finally {
    clearTimeout(timer)
  }
}

interface Cause {
  code?: string
  syscall?: string
  message?: string
}

/** The host's one client for JSON and small binary requests. Never rejects. */
export async function mainHttpRequest<T = any>(
  params: HttpRequestParams,
): Promise<HttpResponse<T>> {
  const { url, method = 'GET', label = '', responseType = 'auto' } = params
  const requestId = Math.random().toString(36).slice(2, 8)
  const tag = `[HTTP]${label && `[${label}]`}[${requestId}]`
  const isSilent = label === PAGE_REQUEST_LABEL
  const started = Date.now()
  const took = () => `(${Date.now() - started}ms)`
  /** Only a line that somebody will see is put together, and its failure is nobody else's. */
  function debug(line: () => string): void {
    if (isSilent || !isLogged('debug')) return
    try {
      hostLog.debug(`${tag} ${line()}`)
    } catch (error) {
      hostLog.warn(`${tag} 无法记录请求:`, error)
    }
  }
  const headers = sentHeaders(params.headers)
  const body = params.body || undefined

  auditHttpRequest(url, method, label)
  debug(() => `⟶ ${method} ${maskSecrets(url)}`)
  debug(() => `  headers: ${JSON.stringify(maskSensitiveHeaders(headers))}`)
  if (body) debug(() => `  body: ${forLog(body)}`)

  let result: HttpResponse
  try {
    const response = await withHeadLimit(params.timeoutMs ?? DEFAULT_TIMEOUT_MS, (signal) =>
      followRedirects({ url, method, headers, body }, judgeRedirect(tag), signal),
    )
    const head = `⟵ ${response.status} ${took()}`
    const bytes = Buffer.from(await response.arrayBuffer())
    if (responseType === 'base64') {
      debug(() => `${head} base64=${bytes.length}B`)
      result = { status: response.status, data: bytes.toString('base64') }
    } else {
      const text = bytes.toString('utf8')
      const contentType = response.headers.get('content-type') ?? ''
      result = readReply(response.status, contentType, text, tag)
      const { data } = result
      debug(() => `${head} ${summarizeRuntimeUpdate(url, data) ?? forLog(text)}`)
    }
  } catch (error) {
    const { message } = error as Error
    const cause = (error as Error).cause as Cause | undefined
    const origin = cause && [cause.code, cause.syscall, cause.message].filter(Boolean).join(' ')
    const address = `${method} ${maskSecrets(url)}`
    hostLog.error(
      `${tag} ✘ ${address} FAILED ${took()} ${message}${origin ? ` | cause=${origin}` : ''}`,
    )
    result = {
      status: 500,
      error: cause?.code ? `${message} (${cause.code})` : message,
      ...(error instanceof LateReply && { isLate: true }),
    }
  }
  const { status, error } = result
  reportRequest({ method, url, status, duration_ms: Date.now() - started, requestId, label, error })
  return result as HttpResponse<T>
}
