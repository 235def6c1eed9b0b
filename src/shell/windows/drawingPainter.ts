import { setTimeout as wait } from 'node:timers/promises'
import type { Session } from '../browser/connection'
import { paintDrawing } from '../inPage/paintDrawing'

/** A drawing that isn't painted by then isn't shown. */
const PATIENCE_MS = 5_000
const MAX_PAGES = 2
/** Each costs memory, and opens within some milliseconds. */
const IDLE_MS = 10_000
/** Older browsers could show the page. */
const MIN_BROWSER_VERSION = 137

interface HiddenPage {
  browser: Session
  session: Session
  targetId: string
  idle?: NodeJS.Timeout
}

async function canHide(browser: Session): Promise<boolean> {
  const { product } = await browser.send('Browser.getVersion')
  return Number(/\/(\d+)/.exec(product)?.[1]) >= MIN_BROWSER_VERSION
}

async function openPage(browser: Session): Promise<HiddenPage | undefined> {
  if (!(await canHide(browser))) return undefined
  const target = { url: 'about:blank', hidden: true, background: true }
  const { targetId } = await browser.send('Target.createTarget', target)
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
  const session = browser.child(sessionId)
  // Its process may take long to start, which is no fault of the drawing.
  await session.send('Runtime.evaluate', { expression: '0' })
  return { browser, session, targetId }
}

function closePage({ browser, session, targetId }: HiddenPage): void {
  // One that still paints wouldn't hear that it is closed.
  session.send('Page.crash').catch(() => {})
  browser.send('Target.closeTarget', { targetId }).catch(() => {})
}

/** Empty for a drawing that the browser can't read. */
async function paintIn({ session }: HiddenPage, drawing: string): Promise<string> {
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression: `(${paintDrawing.toString()})("data:image/svg+xml;base64,${drawing}")`,
    awaitPromise: true,
    returnByValue: true,
  })
  return exceptionDetails ? '' : String(result.value)
}

/**
 * Paints drawings in processes of their own, since one of a few lines can take hours. What was refused is
 * tried anew each time: the machine may have been busy.
 */
export function createDrawingPainter(
  findBrowser: () => Session | undefined,
  patience = PATIENCE_MS,
) {
  const free: HiddenPage[] = []
  const waiting: Array<() => void> = []
  let painting = 0

  async function paintSoon(drawing: string): Promise<string | undefined> {
    const browser = findBrowser()
    if (!browser) return undefined
    const known = free.pop()
    const page = known?.browser === browser ? known : await openPage(browser)
    if (!page) return undefined
    clearTimeout(page.idle)
    const picture = await Promise.race([
      paintIn(page, drawing).catch(() => undefined),
      wait(patience, undefined, { ref: false }),
    ])
    if (picture === undefined) closePage(page)
    else {
      free.push(page)
      page.idle = setTimeout(
        () => closePage(free.splice(free.indexOf(page), 1)[0]!),
        IDLE_MS,
      ).unref()
    }
    return picture
  }

  /**
   * @param drawing in Base64
   * @param isWanted asked once it is the drawing's turn
   * @returns a drawing that holds only its picture; nothing for one that takes too long
   */
  return async function paint(
    drawing: string,
    isWanted: () => Promise<boolean>,
  ): Promise<string | undefined> {
    if (painting === MAX_PAGES) await new Promise<void>((resolve) => waiting.push(resolve))
    else painting++
    try {
      return (await isWanted()) ? await paintSoon(drawing) : ''
    } finally {
      const next = waiting.shift()
      if (next) next()
      else painting--
    }
  }
}

export type PaintDrawing = ReturnType<typeof createDrawingPainter>
