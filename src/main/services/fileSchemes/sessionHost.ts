/** The longest name that an address carries, in hexadecimal digits. */
const MAX_DIGITS = 512

/**
 * A web page's files resolve against its address without the query, so the host names the session.
 * Each session's pages have an origin of their own that way.
 */
export const hostOfSession = (kind: 'local' | 'cloud', sessionKey: string) =>
  `${kind}-${Buffer.from(sessionKey).toString('hex')}`

/** Undefined for a host that names no session in exactly the form above. */
export function sessionOfHost(kind: 'local' | 'cloud', host: string): string | undefined {
  const digits = host.slice(kind.length + 1)
  if (!host.startsWith(`${kind}-`) || digits.length > MAX_DIGITS) return undefined
  const sessionKey = Buffer.from(digits, 'hex').toString()
  return sessionKey && hostOfSession(kind, sessionKey) === host ? sessionKey : undefined
}
