import { pathToFileURL } from 'node:url'
import type Protocol from 'devtools-protocol'
import type { Session } from '../browser/connection'
import { PAGE_ORIGIN } from '../schemes/addresses'
import type { Addresses } from '../schemes/addresses'
import type { SchemeRegistry } from '../schemes/schemeRegistry'
import { refusesFrames, viewedAddress, withoutFrameRefusal } from '../schemes/webViews'
import type { HeaderRules, ShellPage } from '../types'
import { createDrawingRequests } from './drawingRequests'
import type { DrawingOptions } from './drawingRequests'

export type Paused = Protocol.Fetch.RequestPausedEvent

interface InterceptorOptions {
  session: Session
  addresses: Addresses
  schemes: SchemeRegistry
  headerRules: HeaderRules[]
  page: ShellPage
  mainFrameId: string
  syncAddress: string
  /** Picture of the window, which the browser asks for as the page's. */
  icon?: string
  /** Settles when everything is in place that the page's first script needs. */
  prepared: Promise<unknown>
  /** The reply as text, or the failure's text. */
  answerSync(request: Paused): { status: number; body: string }
  /** False refuses a document of the main frame or of an embedded one. */
  allowDocument(request: Paused): boolean
  /** False refuses a page of another site inside this one; absent where there are no such views. */
  allowView?(url: string): boolean
  /** Absent where the page paints drawings itself. */
  drawings?: DrawingOptions
}

/** A page asks for many of these at once, and gets them sooner than over the few connections that it may open. */
const PARTS_OF_PAGES = ['Script', 'Stylesheet', 'Font', 'Image']
/** Larger ones would hold up the pipe; they stream. */
const PART_MAX_BYTES = 1024 * 1024

const matchesHost = (host: string, pattern: string) =>
  pattern.startsWith('*.') ? host.endsWith(pattern.slice(1)) : host === pattern

const toRecord = (headers: Protocol.Fetch.HeaderEntry[] = []) =>
  Object.fromEntries(headers.map(({ name, value }) => [name, value]))

const toEntries = (headers: Record<string, string>) =>
  Object.entries(headers).map(([name, value]) => ({ name, value }))

/** Every request of a page that the layer has a say in pauses here. */
export async function interceptRequests(options: InterceptorOptions): Promise<void> {
  const { session, addresses, schemes, headerRules, page } = options
  const drawings = options.drawings && createDrawingRequests(session, schemes, options.drawings)

  const rulesFor = (url: string) => {
    const host = URL.canParse(url) ? new URL(url).hostname : ''
    return headerRules.filter((rules) => rules.hosts.some((pattern) => matchesHost(host, pattern)))
  }
  const details = (paused: Paused, headers: Record<string, string>) => ({
    url: paused.request.url,
    resourceType: paused.resourceType.toLowerCase(),
    ...(paused.frameId === options.mainFrameId && { page }),
    origin: PAGE_ORIGIN,
    headers,
  })

  async function readBody({ requestId }: Paused): Promise<string> {
    const { body, base64Encoded } = await session.send('Fetch.getResponseBody', { requestId })
    return base64Encoded ? body : Buffer.from(body).toString('base64')
  }

  /** The browser has read the headers already, so the document is answered anew. */
  const showFramed = async (paused: Paused) =>
    session.send('Fetch.fulfillRequest', {
      requestId: paused.requestId,
      responseCode: paused.responseStatusCode ?? 200,
      responseHeaders: withoutFrameRefusal(paused.responseHeaders),
      body: await readBody(paused),
    })

  async function atResponse(paused: Paused): Promise<unknown> {
    const { requestId } = paused
    if (drawings?.isAnswer(paused)) return drawings.show(paused)
    const isPage = paused.resourceType === 'Document' && paused.responseStatusCode === 200
    if (options.allowView && isPage && refusesFrames(paused.responseHeaders))
      return showFramed(paused)
    const original = toRecord(paused.responseHeaders)
    const headers = rulesFor(paused.request.url).reduce(
      (current, rules) => rules.response?.(details(paused, current)) ?? current,
      original,
    )
    if (headers === original || paused.responseErrorReason)
      return session.send('Fetch.continueRequest', { requestId })
    const responseHeaders = toEntries(headers)
    const responseCode = paused.responseStatusCode
    return session.send('Fetch.continueResponse', { requestId, responseCode, responseHeaders })
  }

  // Only a document that came over a connection on this machine may open others to it.
  const handedOver = options.allowView ? PARTS_OF_PAGES : ['Document', ...PARTS_OF_PAGES]

  async function handOver(paused: Paused): Promise<boolean> {
    if (!handedOver.includes(paused.resourceType)) return false
    const file = await schemes.pageFile(paused.request.url)
    if (!file || file.content.length > PART_MAX_BYTES) return false
    await session.send('Fetch.fulfillRequest', {
      requestId: paused.requestId,
      responseCode: 200,
      responseHeaders: toEntries({ 'content-type': file.type }),
      body: file.content.toString('base64'),
    })
    return true
  }

  async function atRequest(paused: Paused): Promise<unknown> {
    const { requestId, request } = paused
    if (request.url === options.syncAddress) {
      const { status, body } = options.answerSync(paused)
      return session.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: status,
        body: Buffer.from(body).toString('base64'),
      })
    }
    if (drawings?.isOwn(paused)) return drawings.takeOwn(paused)
    const viewed = viewedAddress(request.url)
    const isAllowed =
      viewed === undefined
        ? paused.resourceType !== 'Document' || options.allowDocument(paused)
        : options.allowView?.(viewed)
    if (!isAllowed) return session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    // The browser begins to load at once, also while it is too busy to have taken the bridge.
    if (paused.frameId === options.mainFrameId && paused.resourceType === 'Document')
      await options.prepared
    if (viewed !== undefined || addresses.isOwn(request.url)) {
      if (await handOver(paused)) return
      const isIcon = options.icon && request.url === `${PAGE_ORIGIN}/favicon.ico`
      const address = isIcon ? pathToFileURL(options.icon!).href : request.url
      const url = await schemes.continueAt(addresses.toCarrier(address))
      return session.send('Fetch.continueRequest', { requestId, url })
    }
    const original = request.headers as Record<string, string>
    const headers = rulesFor(request.url).reduce(
      (current, rules) => rules.request?.(details(paused, current)) ?? current,
      original,
    )
    const changed = headers === original ? {} : { headers: toEntries(headers) }
    return session.send('Fetch.continueRequest', { requestId, ...changed })
  }

  session.on('Fetch.requestPaused', (paused) => {
    const isResponse = paused.responseStatusCode !== undefined || paused.responseErrorReason
    // A request whose page has gone meanwhile can't be continued, and needs not be.
    void (isResponse ? atResponse(paused) : atRequest(paused)).catch(() => {})
  })
  const ruled = headerRules
    .flatMap((rules) => rules.hosts)
    .flatMap((host) => [`*://${host}/*`, `*://${host}:*/*`])
  await session.send('Fetch.enable', {
    patterns: [
      ...schemes.patterns().map((urlPattern) => ({ urlPattern })),
      { urlPattern: '*', resourceType: 'Document' },
      ...(options.allowView
        ? [{ urlPattern: 'http*', resourceType: 'Document', requestStage: 'Response' } as const]
        : []),
      ...(options.drawings
        ? [{ urlPattern: '*', resourceType: 'Image', requestStage: 'Response' } as const]
        : []),
      ...ruled.flatMap((urlPattern) => [
        { urlPattern },
        { urlPattern, requestStage: 'Response' as const },
      ]),
    ],
  })
}
