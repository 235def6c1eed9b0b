/*
 * Sorts the errors by which a prompt fails, for three uses: lossOf tells the prompt turn whether
 * and why to reconnect, failureFields describes the error for the report, and toPageError makes
 * what is thrown to the page. The turn calls them in that order on the same error.
 */
import {
  isNetworkError,
  NETWORK_ERROR_CODE,
  resolveErrorCategoryByCode,
} from '../../../../shared/errors'
import { SESSION_NOT_BOUND_CODE } from '../../../../shared/session'
import { isConnectionLostError, rpcCodeOf } from './lostConnection'

export const NOT_BOUND = 'session_not_bound'

/** How the connection went by which a prompt failed; undefined when it still stands. */
export function lossOf(error: Error): string | undefined {
  // Comes first, so that a lost connection is told by its code before the looser tests of text and
  // name.
  if (isConnectionLostError(error))
    return Number(rpcCodeOf(error)) === SESSION_NOT_BOUND_CODE ? NOT_BOUND : 'post_404'
  if (/connection\s+(?:is\s+)?closed/i.test(error.message)) return 'acp_connection_closed'
  if (isNetworkError(error)) return 'prompt_network_error'
  return error.name === 'SandboxTransportEvent' ? 'transport_event' : undefined
}

/**
 * An rpc code wins over the HTTP status; a bare status of 503 gives '503', and neither gives an
 * empty text.
 */
const codeOf = (error: Error) =>
  String(rpcCodeOf(error) ?? (error as { status?: unknown }).status ?? '')

/** For the log service. */
export function failureFields(error: Error): object {
  const error_code = codeOf(error)
  const error_msg = error.message || error.name
  return { error_code, error_msg, ...resolveErrorCategoryByCode(error_code, error_msg) }
}

/** What the page gets, which only texts reach: it offers a way on by the code. */
export function toPageError(error: Error): Error {
  const code = codeOf(error)
  const replace = (text: string, fields: object) =>
    Object.assign(new Error(text, { cause: error }), fields)
  // The same error object is kept, but its code is now a string.
  if (code === String(SESSION_NOT_BOUND_CODE)) return Object.assign(error, { code })
  // Three digits exactly: '503' matches, '-32603' doesn't.
  if (/^5\d\d$/.test(code)) return replace(`沙箱服务异常：接口返回状态码 ${code}`, { code })
  if (error.name !== 'SandboxTransportEvent') return error
  const fields = { name: 'SandboxNetworkError', code: NETWORK_ERROR_CODE }
  return replace('连接已中断，请检查网络后重试', fields)
}

/** Of an agent that has fallen silent. */
export function idleFailure(limitMs: number) {
  // A limit of 300,000 ms reads as 300s.
  const seconds = Math.round(limitMs / 1000)
  const text = `生成中断：沙箱已 ${seconds}s 未返回新内容，请重新发送或刷新页面重试`
  return {
    error: Object.assign(new Error(text), {
      name: 'SandboxIdleTimeoutError',
      code: 'idle_timeout',
    }),
    fields: {
      error_code: 'idle_timeout',
      error_msg: `沙箱 ${seconds}s 未返回新内容`,
      error_category: 'sandbox_timeout',
      log_level: 'error',
    },
  }
}
