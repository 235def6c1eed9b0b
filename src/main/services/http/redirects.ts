const REDIRECT_STATUSES = [301, 302, 303, 307, 308]
export const MAX_REDIRECTS = 5

/** Headers that must not follow a redirect to another origin. */
const CREDENTIAL_HEADER = /^(authorization|cookie|token|proxy-authorization)$/i
const BODY_HEADER = /^content-(type|length)$/i

export interface Hop {
  url: string
  method: string
  headers: Record<string, string>
  body?: string
}

const without = (headers: Record<string, string>, pattern: RegExp) =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !pattern.test(name)))

/** Where a response leads next, and with what; undefined when it is the final one. */
export function nextHop(hop: Hop, response: Response): Hop | undefined {
  const location = response.headers.get('location')
  if (!REDIRECT_STATUSES.includes(response.status) || !location) return undefined
  const url = new URL(location, hop.url)
  const headers =
    url.origin === new URL(hop.url).origin ? hop.headers : without(hop.headers, CREDENTIAL_HEADER)
  const becomesGet =
    response.status === 303 || (hop.method === 'POST' && [301, 302].includes(response.status))
  if (!becomesGet) return { ...hop, url: url.href, headers }
  return { url: url.href, method: 'GET', headers: without(headers, BODY_HEADER) }
}
