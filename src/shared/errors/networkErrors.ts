/*
 * Decides whether a failure is one of the network, of which kind, and what the user reads about
 * it. Both resolvers ask in the same order: an already friendly text, then the rules, then any
 * other net::ERR_ code. The message for the user is cleaned of prefixes first, and a local service
 * failure or an offline browser takes precedence over these resolvers.
 */
import { someErrorText } from './errorNodes'
import { extractErrorText, stripErrorWrappers, stripIpcErrorPrefix } from './errorText'
import { isLocalServiceErrorText, LOCAL_SERVICE_ERROR_MESSAGE } from './localService'
import {
  FRIENDLY_NETWORK_RE,
  GENERIC_NET_ERROR_RE,
  NETWORK_ERROR_MESSAGE,
  NETWORK_ERROR_RULES,
  NETWORK_OFFLINE_MESSAGE,
} from './networkRules'
import type { NetworkErrorKind } from './networkRules'

export const NETWORK_ERROR_CODE = 'network_error'
const DEFAULT_FALLBACK = '操作失败，请稍后重试'

const matchingRule = (text: string) => NETWORK_ERROR_RULES.find(({ pattern }) => pattern.test(text))

export const isNetworkErrorText = (text: string | undefined): boolean =>
  resolveNetworkErrorKind(text) !== null

/** The friendly message for a text, or null when it shows no network failure. */
export function resolveNetworkErrorMessage(text: string | undefined): string | null {
  if (!text) return null
  if (FRIENDLY_NETWORK_RE.test(text)) return text.trim()
  const generic = GENERIC_NET_ERROR_RE.test(text) ? NETWORK_ERROR_MESSAGE : null
  return matchingRule(text)?.message ?? generic
}

export function resolveNetworkErrorKind(text: string | undefined): NetworkErrorKind | null {
  if (!text) return null
  // A friendly text need not hold the code it came from, so its kind is found by looking for a
  // rule's message inside it.
  if (FRIENDLY_NETWORK_RE.test(text))
    return NETWORK_ERROR_RULES.find(({ message }) => text.includes(message))?.kind ?? 'generic'
  return matchingRule(text)?.kind ?? (GENERIC_NET_ERROR_RE.test(text) ? 'generic' : null)
}

export const isNetworkError = (error: unknown): boolean =>
  someErrorText(
    error,
    isNetworkErrorText,
    (code) => typeof code === 'string' && isNetworkErrorText(code),
  )

/** Always false on the host, which has no such state. */
export function isBrowserOffline(): boolean {
  // A missing navigator or onLine gives undefined, which doesn't count as offline.
  return globalThis.navigator?.onLine === false
}

/** Makes an error of whatever an operation threw; transports throw events. */
export function normalizeThrownError(thrown: unknown): Error {
  if (thrown instanceof Error) return thrown
  // The typeof check comes first because naming a missing global would throw.
  if (typeof Event !== 'undefined' && thrown instanceof Event) {
    const error = new Error(`transport ${thrown.type || 'unknown'} event`)
    return Object.assign(error, { name: 'SandboxTransportEvent' })
  }
  return new Error(
    (thrown === null || thrown === undefined ? '' : String(thrown)) || 'unknown error',
  )
}

/** The text that the user is shown for any failure. */
export function toFriendlyErrorMessage(error: unknown, fallback = DEFAULT_FALLBACK): string {
  // The channel's prefix goes first, as the wrappers are only recognised at the very start.
  const text = stripErrorWrappers(stripIpcErrorPrefix(extractErrorText(error)))
  // A failed RPC may also read "fetch failed", which the network rules would claim.
  if (isLocalServiceErrorText(text)) return LOCAL_SERVICE_ERROR_MESSAGE
  if (isBrowserOffline()) return NETWORK_OFFLINE_MESSAGE
  // Nested errors are searched only when the outer one has no text of its own.
  if (!text) return isNetworkError(error) ? NETWORK_ERROR_MESSAGE : fallback
  return resolveNetworkErrorMessage(text) ?? text
}
