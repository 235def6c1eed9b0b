/*
 * Carries a request from the audit line through sending, redirects and reading to the final
 * report. `send` does the work and may throw; toFailure turns whatever it throws into a result
 * with status 500, so callers look at the result instead of catching. One RequestLog accompanies
 * the request and supplies the id and elapsed time for the report.
 */
import type { HttpRequestParams, HttpResponse } from '../../../shared/http'
import { hostLog } from '../log/hostLog'
import { reportRequest } from '../report'
import { auditHttpRequest } from './audit'
import { checkOutboundUrlResolved } from './outboundGuard'
import { followRedirects } from './redirects'
import { readReply } from './replyBody'
import { createRequestLog } from './requestLog'
import type { Cause, RequestLog } from './requestLog'
import { summarizeRuntimeUpdate } from './runtimeUpdateSummary'
import { forLog, maskSensitiveHeaders } from './secretMasking'

const DEFAULT_TIMEOUT_MS = 15_000

/**
 * Drops null and undefined, which fetch would send as the words 'null' and 'undefined'. Empty
 * strings stay.
 */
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

/**
 * A class of its own lets toFailure tell the time limit from other errors and set `isLate`.
 */
class LateReply extends Error {}

/** Aborts when the response head is late; the body may take its time. */
async function withHeadLimit<T>(ms: number, run: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const abort = new AbortController()
  const limit = new LateReply(`net.request timeout after ${ms}ms`)
  // fetch rejects with the reason given to abort, so this very object arrives in toFailure.
  const timer = setTimeout(() => abort.abort(limit), ms)
  try {
    // The await matters: without it `finally` would clear the timer as soon as `run` returned its
    // promise, and no limit would hold.
    return await run(abort.signal)
  } finally {
    clearTimeout(timer)
  }
}

async function send(params: HttpRequestParams, log: RequestLog): Promise<HttpResponse> {
  const { url, method = 'GET', responseType = 'auto' } = params
  const headers = sentHeaders(params.headers)
  // An empty string becomes no body, since fetch throws on a GET that has one, even an empty one.
  const body = params.body || undefined
  log.debug(() => `⟶ ${log.address()}`)
  log.debug(() => `  headers: ${JSON.stringify(maskSensitiveHeaders(headers))}`)
  if (body) log.debug(() => `  body: ${forLog(body)}`)

  const response = await withHeadLimit(params.timeoutMs ?? DEFAULT_TIMEOUT_MS, (signal) =>
    followRedirects({ url, method, headers, body }, judgeRedirect(log.tag), signal),
  )
  const { status } = response
  // Worked out before the body is read, so the logged time is the time to the head. The report in
  // mainHttpRequest covers the body too.
  const head = `⟵ ${status} (${log.elapsed()}ms)`
  const bytes = Buffer.from(await response.arrayBuffer())
  // Returns before readReply, so bytes are passed on with their status, even for a 401.
  if (responseType === 'base64') {
    log.debug(() => `${head} base64=${bytes.length}B`)
    return { status, data: bytes.toString('base64') }
  }
  const text = bytes.toString('utf8')
  const reply = readReply(status, response.headers.get('content-type') ?? '', text, log.tag)
  log.debug(() => `${head} ${summarizeRuntimeUpdate(url, reply.data) ?? forLog(text)}`)
  return reply
}

/**
 * A cause with a code adds it to the message, as in 'fetch failed (UND_ERR_SOCKET)'. The 500 is
 * set here and did not come from a server.
 */
function toFailure(thrown: unknown, log: RequestLog): HttpResponse {
  const { message, cause } = thrown as Error & { cause?: Cause }
  log.failed(message, cause)
  return {
    status: 500,
    error: cause?.code ? `${message} (${cause.code})` : message,
    ...(thrown instanceof LateReply && { isLate: true }),
  }
}

/** The host's one client for JSON and small binary requests. Never rejects. */
export async function mainHttpRequest<T = any>(
  params: HttpRequestParams,
): Promise<HttpResponse<T>> {
  const { url, method = 'GET', label = '' } = params
  const log = createRequestLog(params)
  // Written before sending, so a request that fails has its line as well.
  auditHttpRequest(url, method, label)
  const result = await send(params, log).catch((thrown: unknown) => toFailure(thrown, log))
  const { status, error } = result
  const { requestId } = log
  reportRequest({ method, url, status, duration_ms: log.elapsed(), requestId, label, error })
  return result as HttpResponse<T>
}
