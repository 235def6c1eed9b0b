import { setTimeout as wait } from 'node:timers/promises'
import { isPlainDrawing } from '../../shared/drawings/isPlainDrawing'
import { createPaintedAddress } from '../../shared/drawings/paintedAddress'
import type { Session } from '../browser/connection'
import { countShapes } from '../inPage/countShapes'
import { paintDrawing } from '../inPage/paintDrawing'

/** A drawing that isn't painted by then isn't shown. */
const PATIENCE_MS = 5_000
const MAX_PAGES = 4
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

/** What pages may show of a drawing: itself, or another that holds its pixels. */
export type Trial = 'itself' | 'unreadable' | 'too slow' | { pixels: string }

/** Written out for the page that tries them. */
const COUNT_SHAPES = `(drawing) => (${countShapes.toString()})(drawing, (${createPaintedAddress.toString()})(${isPlainDrawing.toString()}))`

async function tryIn({ session }: HiddenPage, drawing: string, width?: number): Promise<Trial> {
  const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
    expression: `(${paintDrawing.toString()})("data:image/svg+xml;base64,${drawing}", ${COUNT_SHAPES}, ${width})`,
    awaitPromise: true,
    returnByValue: true,
  })
  if (exceptionDetails) return 'unreadable'
  return result.value ? { pixels: result.value as string } : 'itself'
}

/**
 * Tries drawings in processes of their own, since one of a few lines can take hours. What was refused is
 * tried anew each time: the machine may have been busy.
 */
export function createDrawingPainter(
  findBrowser: () => Session | undefined,
  patience = PATIENCE_MS,
) {
  const free: HiddenPage[] = []
  const waiting: Array<() => void> = []
  let painting = 0

  async function trySoon(drawing: string, width?: number): Promise<Trial> {
    const browser = findBrowser()
    if (!browser) return 'too slow'
    const known = free.pop()
    const page = known?.browser === browser ? known : await openPage(browser)
    // An older browser has to do without the trial.
    if (!page) return 'itself'
    clearTimeout(page.idle)
    const trial = await Promise.race([
      tryIn(page, drawing, width).catch(() => 'too slow' as const),
      wait(patience, 'too slow' as const, { ref: false }),
    ])
    if (trial === 'too slow') closePage(page)
    else {
      free.push(page)
      page.idle = setTimeout(
        () => closePage(free.splice(free.indexOf(page), 1)[0]!),
        IDLE_MS,
      ).unref()
    }
    return trial
  }

  /**
   * @param drawing in Base64
   * @param isWanted asked when it had to wait for its turn
   * @param width of the pixels that it is to become in any case
   */
  return async function paint(
    drawing: string,
    isWanted: () => Promise<boolean>,
    width?: number,
  ): Promise<Trial> {
    const isLate = painting === MAX_PAGES
    if (isLate) await new Promise<void>((resolve) => waiting.push(resolve))
    else painting++
    try {
      return !isLate || (await isWanted()) ? await trySoon(drawing, width) : 'unreadable'
    } finally {
      const next = waiting.shift()
      if (next) next()
      else painting--
    }
  }
}

export type PaintDrawing = ReturnType<typeof createDrawingPainter>
