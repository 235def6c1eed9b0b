/*
 * Sorts connection failures by error name and message text, in two separate ways.
 * `toConnectFailure` swaps a refusal or a timeout for a coded error worded for the page and
 * returns other errors as they are, while `classifyConnectError` picks the coarse type that
 * `buildConnectFailureReport` puts in its payload. Since both match on wording, changing a message
 * thrown by the agent client, such as "ACP connect failed", can move a failure into another class.
 */
import { normalizeThrownError } from '../../../../shared/errors'
import type { ErrorReportPayload } from '../../../../shared/reporting'
import { SANDBOX_INIT_FAILED_CODE } from '../../../../shared/session'

const MAX_MESSAGE_LENGTH = 300
const SLOW_MS = 35_000

/**
 * The `HTTP` form takes 4xx and 5xx, the two status forms only 5xx: "HTTP 404" matches, "status
 * code: 404" does not.
 */
const HTTP_RE = /HTTP\s*[45]\d{2}|status[ _]?code[\s:=]+5\d{2}|status[ _]?5\d{2}/i

/** A connect knows three phrases of a failed session, a restore only the one about loading. */
const SESSION_FAILED = {
  connect: /Failed to (?:load|create|new) session/i,
  restore: /Failed to load session/i,
}

export type ConnectPath = keyof typeof SESSION_FAILED

/**
 * Both halves must match: "ACP connect failed: HTTP 500" alone is no refusal, as the second phrase
 * is absent.
 */
const isRefused = (message: string) =>
  /^ACP connect failed/i.test(message) && /Failed to connect|connection closed/i.test(message)

/**
 * A code in the text shows that the agent answered, so "Failed to load session, code: -3" must not
 * pass for a timeout.
 */
const isBusinessError = (message: string, path: ConnectPath) =>
  SESSION_FAILED[path].test(message) && /code:\s*-?\d+/i.test(message)

/**
 * The exclusions outrank the wording: "HTTP 504 timeout" is not abort-like, but a bare "Failed to
 * load session" is, on either path.
 */
const isAbortLike = ({ name, message }: Error, path: ConnectPath) =>
  !HTTP_RE.test(message) &&
  !isBusinessError(message, path) &&
  !isRefused(message) &&
  (/^(AbortError|TimeoutError)$/.test(name) ||
    /signal is aborted|timeout/i.test(message) ||
    SESSION_FAILED[path].test(message))

function buildRpcErrorMessage(code: number, message = ''): string {
  if (code === SANDBOX_INIT_FAILED_CODE) return `沙箱环境初始化失败，请重试（错误码：${code}）`
  const text = message.trim()
  return text ? `沙箱服务返回错误（${code}）：${text}` : `沙箱服务返回错误（${code}），请重试`
}

const coded = (message: string, name: string, code: string, cause: unknown) =>
  Object.assign(new Error(message, { cause }), { name, code })

interface ConnectFailure {
  /** What the caller gets. */
  error: Error
  /** Set when the failure was a matter of time, with its likely cause. */
  timeoutCause?: 'timeout_no_response' | 'network_error'
}

/** Turns what the agent client threw into an error that the page can tell apart. */
export function toConnectFailure(
  thrown: unknown,
  path: ConnectPath,
  elapsedMs: number,
): ConnectFailure {
  const error = normalizeThrownError(thrown)
  if (isRefused(error.message))
    return {
      error: coded(
        '建立沙箱连接失败（ACP 连接被拒绝或已断开），请检查服务状态后重试',
        'SandboxConnectFailedError',
        'session_connect_failed',
        error,
      ),
    }
  if (!isAbortLike(error, path)) return { error }
  const [name, code] =
    path === 'connect'
      ? ['SandboxConnectTimeoutError', 'session_connect_timeout']
      : ['SandboxLoadTimeoutError', 'session_load_timeout']
  // An abort or timeout by name counts as slow however soon it came; for the rest the elapsed time
  // decides, so "timeout" after 5,000 ms is put down to the network.
  const isSlow = elapsedMs >= SLOW_MS || /^(AbortError|TimeoutError)$/.test(error.name)
  return {
    error: coded('建立沙箱连接超时（30秒），请检查网络连接后重试', name, code, error),
    timeoutCause: isSlow ? 'timeout_no_response' : 'network_error',
  }
}

export const toRpcError = (code: number, message: string, cause: unknown): Error =>
  Object.assign(new Error(buildRpcErrorMessage(code, message), { cause }), {
    name: 'SandboxRpcError',
    rpcCode: code,
    isSandboxHttpError: true,
  })

/**
 * The order settles overlaps. "ACP connect failed: Failed to connect (HTTP 503)" fits both the
 * HTTP and the refusal test and comes out as `http`; an rpc error stays `rpc` whatever its text
 * says.
 */
function classifyConnectError(thrown: unknown): string {
  if (!thrown) return 'unknown'
  const error = normalizeThrownError(thrown) as Error & { rpcCode?: unknown }
  const { name, message } = error
  if (name === 'SandboxRpcError' || typeof error.rpcCode === 'number') return 'rpc'
  if (HTTP_RE.test(message)) return 'http'
  if (isBusinessError(message, 'connect')) return 'unknown'
  if (isRefused(message) || name === 'SandboxTransportEvent') return 'network'
  if (/^(TimeoutError|SandboxConnectTimeoutError|SandboxLoadTimeoutError)$/.test(name))
    return 'timeout'
  if (/timed out/i.test(message)) return 'timeout'
  return name === 'AbortError' || /signal is aborted/i.test(message) ? 'abort' : 'unknown'
}

export function buildConnectFailureReport(details: {
  error: unknown
  stage: 'init' | 'rebuild' | 'reconnect'
  attempt?: number
  sessionId?: string
  sessionKey?: string
  trigger?: string
}): ErrorReportPayload {
  const { stage, attempt = 1, sessionId, sessionKey, trigger } = details
  const error = normalizeThrownError(details.error) as Error & { rpcCode?: unknown }
  // Takes the raw value, so that an absent error is still seen as such and gives `unknown`.
  const type = classifyConnectError(details.error)
  return {
    category: 'sandbox_connect_failed',
    message: (error.message || String(error)).slice(0, MAX_MESSAGE_LENGTH),
    stage,
    attempt,
    error_type: type,
    error_name: error.name || 'Error',
    ...(type === 'rpc' && typeof error.rpcCode === 'number' && { rpc_code: error.rpcCode }),
    ...(sessionId && { session_id: sessionId }),
    ...(sessionKey && { session_key: sessionKey }),
    ...(trigger && { trigger }),
  }
}
