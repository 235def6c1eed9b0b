/** Where the files of a session lie. */
export type SessionPlace = 'local' | 'cloud'

interface SessionHost {
  place: SessionPlace
  sessionKey: string
}

/**
 * The host of a session's own origin. What a web page loads from beside itself finds its session by it,
 * and the pages of one session can't read those of another.
 */
export const hostOfSession = (place: SessionPlace, sessionKey: string) =>
  `${place}-${Buffer.from(sessionKey).toString('hex')}`

/** Undefined for a host that names no session, null for one that names it wrongly. */
export function parseSessionHost(host: string): SessionHost | null | undefined {
  const [, place, hex = ''] = /^(local|cloud)-(.*)$/s.exec(host) ?? []
  if (!place) return undefined
  if (!/^(?:[\da-f]{2}){1,256}$/.test(hex)) return null
  return { place: place as SessionPlace, sessionKey: Buffer.from(hex, 'hex').toString() }
}
