import { encodePath } from '../../../shared/encodePath'
import { decodePath, refuse } from './answers'
import { parseSessionHost, hostOfSession } from './sessionHost'
import type { SessionPlace } from './sessionHost'

/** What an address of the `sandbox-file` scheme asks for. */
export interface FileAddress {
  /** Empty when it names none. */
  sessionKey: string
  path: string
  /** A web page that still has to move to its session's own origin. */
  isPage: boolean
  /** Set for that origin: where its session must lie. */
  place?: SessionPlace
  /** Files that can only be saved count too. */
  allowsDownload: boolean
}

/** The refusal in place of an address that can't be right. */
export function parseFileAddress(address: string): FileAddress | Response {
  const url = new URL(address)
  const named = url.searchParams.get('session') ?? ''
  const owner = parseSessionHost(url.hostname)
  if (owner === null) return refuse(400, 'Bad Request')
  if (owner) {
    const { place, sessionKey } = owner
    const isExact = hostOfSession(place, sessionKey) === url.hostname
    if (!isExact || (named && named !== sessionKey)) return refuse(403, 'Forbidden')
  }
  const isPage = url.hostname === 'html'
  const path = owner || isPage ? decodePath(url.pathname) : url.searchParams.get('p')
  if (!path) return refuse(400, 'Bad Request')
  return {
    sessionKey: owner?.sessionKey ?? named,
    path,
    isPage,
    place: owner?.place,
    allowsDownload: url.searchParams.get('download') === '1',
  }
}

/** Sends a web page to its session's own origin. */
export function moveToSession(place: SessionPlace, sessionKey: string, path: string): Response {
  const location = `sandbox-file://${hostOfSession(place, sessionKey)}/${encodePath(path)}`
  return new Response(null, { status: 302, headers: { location, 'cache-control': 'no-store' } })
}
