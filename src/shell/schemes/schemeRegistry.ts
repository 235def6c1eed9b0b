import type { Addresses } from './addresses'
import { PAGE_ORIGIN } from './addresses'
import { createLoopbackServer } from './loopbackServer'
import type { Responder } from './loopbackServer'
import { servePageFile } from './pageFiles'

/** The page may read what our schemes answer, as it reads its own files. */
function readable(response: Response): Response {
  const headers = new Headers(response.headers)
  headers.set('access-control-allow-origin', PAGE_ORIGIN)
  headers.set('access-control-expose-headers', '*')
  headers.set('cross-origin-resource-policy', 'cross-origin')
  return new Response(response.body, { status: response.status, headers })
}

export function createSchemeRegistry(appRoot: string, addresses: Addresses) {
  const handlers = new Map<string, Responder>()
  let schemes: string[] = []

  async function respond(request: Request): Promise<Response> {
    const carried = new URL(addresses.toCarrier(request.url))
    if (carried.origin === PAGE_ORIGIN) return servePageFile(appRoot, carried.pathname, schemes)
    const scheme = carried.hostname.replace(/\.localhost$/, '')
    const handler = handlers.get(scheme)
    if (!handler) return new Response('Not Found', { status: 404 })
    const url = addresses.fromCarrier(carried.href)
    return readable(await handler(new Request(url, request)))
  }

  const server = createLoopbackServer(respond)
  return {
    registerPrivileged: (names: string[]) => void (schemes = [...schemes, ...names]),
    handle: (scheme: string, handler: Responder) => void handlers.set(scheme, handler),
    names: () => schemes,
    /** Requests that the browser must hand over to the layer. */
    patterns: () => [
      `${PAGE_ORIGIN}/*`,
      ...schemes.flatMap((scheme) => [`${scheme}:*`, `http://${scheme}.localhost/*`]),
    ],
    /** True for an address that the layer answers itself. */
    carries: (url: string) => {
      const carried = addresses.toCarrier(url)
      return [PAGE_ORIGIN, ...schemes.map((name) => `http://${name}.localhost`)].some((origin) =>
        carried.startsWith(`${origin}/`),
      )
    },
    continueAt: (url: string) => server.addressFor(url),
    close: server.close,
  }
}

export type SchemeRegistry = ReturnType<typeof createSchemeRegistry>
