import { randomBytes } from 'node:crypto'
import { createServer } from 'node:http'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

export type Responder = (request: Request) => Response | Promise<Response>

const toRequest = (incoming: IncomingMessage, url: string): Request => {
  const headers = Object.entries(incoming.headers).flatMap(([name, value]) =>
    value === undefined || name === 'host' ? [] : [[name, String(value)] as [string, string]],
  )
  const hasBody = !['GET', 'HEAD'].includes(incoming.method ?? 'GET')
  return new Request(url, {
    method: incoming.method,
    headers,
    ...(hasBody && { body: Readable.toWeb(incoming) as ReadableStream, duplex: 'half' }),
  } as RequestInit)
}

async function answer(outgoing: ServerResponse, response: Response): Promise<void> {
  outgoing.writeHead(response.status, [...response.headers].flat())
  if (!response.body) return void outgoing.end()
  // A page that stops listening ends the stream early; that is no failure.
  await pipeline(Readable.fromWeb(response.body as never), outgoing).catch(() => {})
}

/**
 * Answers the requests that the layer has paused. Only who knows the secret path is served, so other
 * programs on the machine get nothing.
 */
export function createLoopbackServer(respond: Responder) {
  const secret = randomBytes(24).toString('hex')
  const server = createServer((incoming, outgoing) => {
    const [, given, encoded] = (incoming.url ?? '').split('/')
    if (given !== secret || !encoded) return void outgoing.writeHead(404).end()
    Promise.resolve()
      .then(() => respond(toRequest(incoming, decodeURIComponent(encoded))))
      .then((response) => answer(outgoing, response))
      .catch(() => (outgoing.headersSent ? outgoing.destroy() : outgoing.writeHead(500).end()))
  })
  const listening = new Promise<number>((resolve) => {
    server.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port))
  })
  server.unref()
  return {
    /** Where the request for an address continues. */
    addressFor: async (url: string) =>
      `http://127.0.0.1:${await listening}/${secret}/${encodeURIComponent(url)}`,
    close: () => server.close(),
  }
}
