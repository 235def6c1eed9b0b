const REDIRECT_STATUSES = [301, 302, 303, 307, 308]
const MAX_REDIRECTS = 5

/** Headers that must not follow a redirect to another origin. */
const CREDENTIAL_HEADER = /^(authorization|cookie|token|proxy-authorization)$/i
const BODY_HEADER = /^content-(type|length)$/i

interface Hop {
  url: string
  method: string
  headers: Record<string, string>
  body?: string
}

const without = (headers: Record<string, string>, pattern: RegExp) =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !pattern.test(name)))

/** Where a response leads next, and with what; undefined when it is the final one. */
function nextHop(hop: Hop, response: Response): Hop | undefined {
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

/** Follows an answer to where it leads in the end; `judge` fails for an address that may not be asked. */
export async function followRedirects(
  first: Hop,
  judge: (url: string) => Promise<void>,
  signal?: AbortSignal,
): Promise<Response> {
  let hop = first
  for (let count = 0; ; count++) {
    const { url, method, headers, body } = hop
    const response = await fetch(url, { method, headers, body, signal, redirect: 'manual' })
    const next = nextHop(hop, response)
    if (!next) return response
    await response.body?.cancel().catch(() => {})
    if (count === MAX_REDIRECTS) throw new Error(`重定向次数超过 ${MAX_REDIRECTS} 次`)
    await judge(next.url)
    hop = next
  }
}
