import { resolveErrorCategoryByCode } from '../../../shared/errors'
import type { ErrorCategory, LogLevel } from '../../../shared/errors'
import { resolveGenerateError } from '../../../shared/errors/generateError'
import type { GenerateErrorResolution } from '../../../shared/errors/generateError'
import { markAuthExpired } from '../http/authExpired'
import { hostLog } from '../log/hostLog'

export const DEFAULT_RETRY_DELAY_MS = 2_000

/** After these, another try on the same sandbox fails again. */
const FATAL_CATEGORIES: ErrorCategory[] = [
  'api_key_invalid',
  'context_too_long',
  'content_refusal',
  'max_tokens',
  'sandbox_readonly_fs',
]
const RETRYABLE: ErrorCategory[] = ['sandbox_connect_fail', 'sandbox_timeout', 'session_expired']
const QUOTA_CODE = 4066
const DEFAULT_TIMEOUT_MS = 30_000

export interface SandboxFailure {
  errorType: ErrorCategory
  logLevel: LogLevel
  reason: string
  suggestion: string
  rawMessage: string
  needConfigKey: boolean
  isFatal: boolean
}

export const isRetryableError = (type: ErrorCategory) => RETRYABLE.includes(type)

interface ErrorFields {
  name?: string
  message?: string
  code?: unknown
  stopReason?: string
  response?: { data?: { code?: unknown } }
}

export function computeIsFatal(type: ErrorCategory, error: unknown): boolean {
  if (FATAL_CATEGORIES.includes(type)) return true
  const { name, code, response } = (error ?? {}) as ErrorFields
  const effective = code ?? response?.data?.code
  return (
    effective === QUOTA_CODE ||
    name === 'SandboxConnectFailedError' ||
    effective === 'session_connect_failed'
  )
}

/** Gives every time-out of a connection one form, whatever words it came in. */
export function normalizeSandboxError(error: unknown): unknown {
  const { name, message, stopReason } = (error ?? {}) as ErrorFields
  if (typeof error !== 'object' || !message) return error
  if (/Failed to (?:load|create|new) session/i.test(message) && /code:\s*-?\d+/i.test(message))
    return error
  const exact = /Initialize timed out after\s*(\d+)ms/i.exec(message)
  const isTimeout =
    exact || /\btimeout\b|timed?\s*out|超时/i.test(message) || name === 'TimeoutError'
  if (!isTimeout) return error
  const ms = Number(exact?.[1]) || DEFAULT_TIMEOUT_MS
  const text = `ACP connect failed: Initialize timed out after ${ms}ms`
  return Object.assign(new Error(text, { cause: error }), {
    name: 'SandboxConnectTimeoutError',
    code: 'session_connect_timeout',
    _rawMessage: message,
    ...(stopReason && { stopReason }),
  })
}

/** Failures whose expired sign-in has been announced. */
const announced = new WeakSet<object>()

export function resolveSandboxFailure(
  error: unknown,
  options: {
    source: string
    /** The user's token that the failed request went out with. */
    token: string
    skipSideEffects?: boolean
    preResolved?: GenerateErrorResolution
  },
): SandboxFailure {
  const { source, token, skipSideEffects, preResolved } = options
  const resolution = preResolved ?? resolveGenerateError(error)
  const { errorType, reason, suggestion, rawMessage } = resolution
  const needConfigKey = errorType === 'api_key_invalid'
  const isKnown = typeof error === 'object' && error !== null && announced.has(error)
  if (!skipSideEffects && !isKnown) {
    if (typeof error === 'object' && error !== null) announced.add(error)
    if (needConfigKey) {
      hostLog.warn(`[sandboxFailure] sign-in refused, source=${source}`)
      markAuthExpired(source, token)
    }
  }
  return {
    errorType,
    logLevel: resolveErrorCategoryByCode(errorType, rawMessage).log_level,
    reason,
    suggestion,
    rawMessage,
    needConfigKey,
    isFatal: computeIsFatal(errorType, error),
  }
}
