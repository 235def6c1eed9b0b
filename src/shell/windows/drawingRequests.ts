import type Protocol from 'devtools-protocol'
import { isPlainDrawing } from '../../shared/drawings/isPlainDrawing'
import type { Session } from '../browser/connection'
import { PAGE_ORIGIN } from '../schemes/addresses'
import type { SchemeRegistry } from '../schemes/schemeRegistry'
import { withoutStale } from '../schemes/webViews'
import type { PaintDrawing } from './drawingPainter'

type Paused = Protocol.Fetch.RequestPausedEvent

export interface DrawingOptions {
  paint: PaintDrawing
  /** What stands in the place of a drawing that takes too long. */
  refusal(): string
}

/** Here the page asks for the picture of a drawing that it has itself; its address follows. */
const DRAWING = `${PAGE_ORIGIN}/drawing?`
const DRAWING_TYPE = 'image/svg+xml'

export const writeRefusal = (text: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="480" height="120"><text x="50%" y="50%" text-anchor="middle" font-family="sans-serif" fill-opacity=".6">${text}</text></svg>`

/** Whatever its status: a browser also shows the picture of a page that isn't there. */
const isDrawing = ({ resourceType, responseHeaders = [] }: Paused) =>
  resourceType === 'Image' &&
  responseHeaders.some(
    ({ name, value }) => /^content-type$/i.test(name) && /^\s*image\/svg/i.test(value),
  )

/** Shows a page pictures in the place of drawings: one of a few lines can take the browser hours. */
export function createDrawingRequests(
  session: Session,
  schemes: SchemeRegistry,
  { paint, refusal }: DrawingOptions,
) {
  /** Where drawings of the page itself continue, and how wide it wants their pixels. */
  const own = new Map<string, number | undefined>()

  async function readBody({ requestId }: Paused): Promise<Buffer> {
    const { body, base64Encoded } = await session.send('Fetch.getResponseBody', { requestId })
    return Buffer.from(body, base64Encoded ? 'base64' : 'utf8')
  }

  /** The page keeps a long address until it is asked for. */
  async function readKept(address: string): Promise<string> {
    const kept = JSON.stringify(address)
    const { result } = await session.send('Runtime.evaluate', {
      expression: `fetch(${kept}).then((one) => one.text()).finally(() => URL.revokeObjectURL(${kept}))`,
      awaitPromise: true,
      returnByValue: true,
    })
    return String(result.value)
  }

  /** Agents could name any address, which must not be fetched. */
  async function readDrawing(given: string): Promise<BodyInit> {
    const { protocol, href } = new URL(given.startsWith('blob:') ? await readKept(given) : given)
    if (protocol !== 'data:') throw new Error('No drawing')
    const [, base64] = /^[^,]*;base64,(.*)$/is.exec(href) ?? []
    // `fetch` takes long for those of some MB.
    return base64
      ? Buffer.from(decodeURIComponent(base64), 'base64')
      : (await fetch(href)).arrayBuffer()
  }

  return {
    isOwn: ({ request }: Paused) => request.url.startsWith(DRAWING),

    /** From there on it is a drawing like any other, which nobody may want any more when its turn comes. */
    async takeOwn({ requestId, request }: Paused): Promise<unknown> {
      const [given = '', width] = request.url.slice(DRAWING.length).split('&')
      const drawing = await readDrawing(decodeURIComponent(given)).catch(() => '')
      const url = await schemes.continueAt(schemes.offer(drawing, DRAWING_TYPE))
      own.set(url, Number(width) || undefined)
      return session.send('Fetch.continueRequest', { requestId, url, interceptResponse: true })
    },

    /** Also true for what a script of the page wants painted. */
    isAnswer: (paused: Paused) => own.has(paused.request.url) || isDrawing(paused),

    async show(paused: Paused): Promise<unknown> {
      const { requestId, request } = paused
      const width = own.get(request.url)
      own.delete(request.url)
      // An answer that only names another address has none.
      const drawing = await readBody(paused).catch(() => undefined)
      if (!drawing || isPlainDrawing(drawing.toString('utf8')))
        return session.send('Fetch.continueRequest', { requestId })
      const isWanted = () =>
        readBody(paused).then(
          () => true,
          () => false,
        )
      const trial = await paint(drawing.toString('base64'), isWanted, width)
      if (trial === 'itself') return session.send('Fetch.continueRequest', { requestId })
      if (trial === 'unreadable')
        return session.send('Fetch.failRequest', { requestId, errorReason: 'Failed' })
      return session.send('Fetch.fulfillRequest', {
        requestId,
        responseCode: trial === 'too slow' ? 422 : 200,
        responseHeaders: withoutStale(paused.responseHeaders),
        body: Buffer.from(trial === 'too slow' ? writeRefusal(refusal()) : trial.pixels).toString(
          'base64',
        ),
      })
    },
  }
}
