import { cutText } from '../../text/cutText'
import { NETWORK_ERROR_CODE } from '../networkErrors'
import { actionOf } from './actions'
import type { TurnErrorDeps, TurnErrorDescriptor } from './types'

export const SANDBOX_ERROR_RE =
  /ACP connect failed|connection (?:closed|not found)|Initialize timed out after \d+ms|沙箱服务(?:内部错误|繁忙|不可用)|服务器繁忙|internal error|internal failure|session not bound|Failed to fetch|NetworkError when attempting to fetch resource|Load failed|fetch failed|Unknown sandbox/i

const LOST_RE =
  /connection (?:closed|not found)|Failed to fetch|NetworkError when attempting to fetch resource|Load failed|fetch failed/i

const RAW_MAX_LENGTH = 200

/** The agent no longer knows the session; the same code also stands for other failures. */
export const isSessionGone = (raw: string): boolean => /session not bound/i.test(raw)

const CONNECTION_CLOSED_CODE = 'connection_closed'

/** A server that gave up on a request may have passed it on before; one that is unavailable has not. */
const GIVEN_UP_RE = /^沙箱服务异常：接口返回状态码 50[024]/

/** By what a failed turn shows: whoever was to answer may have heard of it, and goes on. */
export const isAnswerLost = ({ code, message }: { code?: string; message: string }): boolean =>
  code === CONNECTION_CLOSED_CODE || code === NETWORK_ERROR_CODE || GIVEN_UP_RE.test(message)

/** What a failure of the sandbox means to the user, from its raw text. */
export function describeSandboxFailure(t: TurnErrorDeps['t'], raw: string): TurnErrorDescriptor {
  if (isSessionGone(raw))
    return {
      message: t('chat.errors.sessionExpired'),
      code: '-32603',
      // Whatever is said next gets a new session.
      action: { type: 'retry', label: t('chat.shell.action.rebuildSession') },
      error_category: 'session_expired',
      log_level: 'warn',
    }
  if (/ACP connect failed|Initialize timed out after \d+ms/i.test(raw)) {
    const sec = Math.round(Number(/timed out after (\d+)ms/i.exec(raw)?.[1] ?? 0) / 1000)
    return {
      message:
        sec > 0 ? t('chat.errors.connectTimeout', { sec }) : t('chat.errors.connectTimeoutPlain'),
      code: 'timeout',
      error_category: 'sandbox_timeout',
      log_level: 'error',
    }
  }
  if (/^沙箱服务异常：接口返回状态码 \d{3}/.test(raw))
    return {
      message: raw,
      code: '500',
      error_category: 'sandbox_connect_fail',
      log_level: 'error',
    }
  if (LOST_RE.test(raw))
    return {
      message: t('chat.errors.connectionClosed'),
      code: CONNECTION_CLOSED_CODE,
      action: actionOf(t, 'retry'),
      error_category: 'connection_closed',
      log_level: 'warn',
    }
  const shown = raw.length > RAW_MAX_LENGTH ? `${cutText(raw, RAW_MAX_LENGTH)}…` : raw
  const unknown = t('chat.errors.unknownAppend')
  return {
    message: shown ? `${shown}\n${unknown}` : unknown,
    code: '500',
    error_category: 'unknown',
    log_level: 'error',
  }
}
