import { randomUUID } from 'node:crypto'
import { PAGE_ORIGIN } from './addresses'
import type { Addresses } from './addresses'
import { createLoopbackServer } from './loopbackServer'
import type { Responder } from './loopbackServer'
import { fetchFromPageServer, readPageFile } from './pageFiles'
import type { PageFile } from './pageFiles'
import { viewDocument, viewedAddress } from './webViews'
import type { AllowedSites } from './widenPolicy'
import { widenPolicy } from './widenPolicy'

const OFFER_MS = 60_000

/**
 * Whether a page asks for a part of itself, which one without an origin may have too. Older browsers ask
 * for JSON in the same way, and a module could read that.
 */
const isDocumentPart = (request: Request, type: string | null) =>
  /^(font|script|style)$/.test(request.headers.get('sec-fetch-dest') ?? '') &&
  !/json/.test(type ?? '')

/**
 * The built page names its parts after their content. Without these headers the browser would fetch and
 * store a worker's script each time that it starts.
 */
const headersOf = ({ type }: PageFile, { pathname }: URL): Record<string, string> => ({
  'content-type': type,
  ...(pathname.includes('/assets/') && { 'cache-control': 'max-age=31536000, immutable' }),
})

export function createSchemeRegistry(appRoot: string, addresses: Addresses) {
  const handlers = new Map<string, Responder>()
  const sites: AllowedSites = { scripts: [], images: [] }
  /** What waits for the page to fetch it, once. */
  const offers = new Map<string, Response>()

  /** The page may read what our schemes answer, as it reads its own files. */
  function readable(response: Response, request: Request, origin: string): Response {
    const headers = new Headers(response.headers)
    const isPart = isDocumentPart(request, headers.get('content-type'))
    headers.set('access-control-allow-origin', isPart ? '*' : PAGE_ORIGIN)
    headers.set('access-control-expose-headers', '*')
    headers.set('cross-origin-resource-policy', 'cross-origin')
    // The browser takes the loopback address for the answer's own.
    const policy = headers.get('content-security-policy')
    if (policy) headers.set('content-security-policy', policy.replaceAll("'self'", origin))
    const location = headers.get('location')
    if (location) headers.set('location', addresses.toCarrier(location))
    return new Response(response.body, { status: response.status, headers })
  }

  const widen = (html: string) => widenPolicy(html, addresses.schemes(), sites)

  /** Its plain scripts are built files in any case. */
  const pageServerFor = ({ pathname }: URL) =>
    pathname.startsWith('/dist/') ? '' : addresses.pageServer()

  async function pageFile(address: URL): Promise<PageFile | undefined> {
    if (address.origin !== PAGE_ORIGIN || pageServerFor(address)) return undefined
    return readPageFile(appRoot, address.pathname, widen)
  }

  async function respond(request: Request): Promise<Response> {
    const viewed = viewedAddress(request.url)
    if (viewed !== undefined)
      return new Response(viewDocument(viewed), { headers: { 'content-type': 'text/html' } })
    const offered = offers.get(request.url)
    offers.delete(request.url)
    if (offered) return offered
    const carried = new URL(addresses.toCarrier(request.url))
    if (carried.origin === PAGE_ORIGIN) {
      const server = pageServerFor(carried)
      if (server) return fetchFromPageServer(server, carried, request.headers, widen)
      const file = await pageFile(carried)
      if (file) return new Response(file.content, { headers: headersOf(file, carried) })
    }
    const url = addresses.fromCarrier(carried.href)
    const handler = handlers.get(url.split(':')[0]!)
    if (!handler) return new Response('Not Found', { status: 404 })
    return readable(await handler(new Request(url, request)), request, carried.origin)
  }

  const server = createLoopbackServer(respond)
  return {
    handle: (scheme: string, handler: Responder) => void handlers.set(scheme, handler),
    allowScripts: (origins: string[]) => void sites.scripts.push(...origins),
    allowImages: (origins: string[]) => void sites.images.push(...origins),
    /** Requests that the browser must hand over to the layer. */
    patterns: () => [
      `${PAGE_ORIGIN}/*`,
      ...addresses
        .schemes()
        .flatMap((name) => [
          `${name}:*`,
          `http://${name}.localhost/*`,
          `http://*.${name}.localhost/*`,
        ]),
    ],
    offer(content: BodyInit, type = 'text/plain'): string {
      const address = `${PAGE_ORIGIN}/${randomUUID()}`
      const headers = { 'access-control-allow-origin': '*', 'content-type': type }
      offers.set(address, new Response(content, { headers }))
      // A page that has gone meanwhile never comes for it.
      setTimeout(() => offers.delete(address), OFFER_MS).unref()
      return address
    },
    /** A file of the built page, for an address that names one. */
    pageFile: (url: string) => pageFile(new URL(url)),
    /** Where the request for an address of ours continues. */
    continueAt: (url: string) => server.addressFor(url),
  }
}

export type SchemeRegistry = ReturnType<typeof createSchemeRegistry>
