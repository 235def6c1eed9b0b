/*
 * Turns whatever a login call threw into one text for the user. Being offline outranks any
 * message, then a recognised network failure selects a translated text, and otherwise the message
 * itself is shown, or the caller's fallback when nothing is left of it.
 */
import {
  extractErrorText,
  isBrowserOffline,
  resolveNetworkErrorKind,
  stripIpcErrorPrefix,
} from '../../../shared/errors'
import type { NetworkErrorKind } from '../../../shared/errors'

const LOGIN_NETWORK_ERROR_KEYS: Record<NetworkErrorKind, string> = {
  offline: 'login.errors.networkOffline',
  dns: 'login.errors.networkDns',
  proxy: 'login.errors.networkProxy',
  blocked: 'login.errors.networkBlocked',
  cert: 'login.errors.networkCert',
  timeout: 'login.errors.timeout',
  refused: 'login.errors.networkRefused',
  interrupted: 'login.errors.networkInterrupted',
  unreachable: 'login.errors.networkUnreachable',
  generic: 'login.errors.network',
}

/** Network failures in the user's language; the sign-in service's own words as they came. */
export function loginErrorText(
  error: unknown,
  fallbackKey: string,
  t: (key: string) => string,
): string {
  if (isBrowserOffline()) return t(LOGIN_NETWORK_ERROR_KEYS.offline)
  const text = stripIpcErrorPrefix(extractErrorText(error))
  const kind = resolveNetworkErrorKind(text)
  if (kind) return t(LOGIN_NETWORK_ERROR_KEYS[kind])
  // Keeps what follows the last 'Error:', so 'Error: wrong code' becomes 'wrong code'; a text
  // without that marker stays whole.
  return text.split('Error:').at(-1)!.trim() || t(fallbackKey)
}
