import type { ChildProcess } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'
import type { Browser } from 'puppeteer-core'
import { freePort } from '../support/freePort'

/** Whoever looks earlier slows down what is looked at. The splash is still there. */
const LOOK_AFTER_MS = 1_000
const PATIENCE_MS = 10_000

async function connect(port: number): Promise<Browser> {
  for (;;)
    try {
      return await puppeteer.connect({ browserURL: `http://127.0.0.1:${port}` })
    } catch {
      await wait(10)
    }
}

/** Runs in the page: when the first of its texts and pictures below the selector was painted, since 1970. */
function paintedAt(selector: string): Promise<number | undefined> {
  return new Promise((resolve) => {
    const observer = new PerformanceObserver((list) => {
      const entries = list.getEntries() as (PerformanceEntry & { element?: Element })[]
      const found = entries.find(({ element }) => element?.closest(selector))
      resolve(found && performance.timeOrigin + found.startTime)
    })
    observer.observe({ type: 'largest-contentful-paint', buffered: true })
    setTimeout(resolve, 100)
  })
}

async function seenAt(browser: Browser, selector: string): Promise<number> {
  const deadline = Date.now() + PATIENCE_MS
  while (Date.now() < deadline) {
    const pages = await browser.pages()
    const look = (page: (typeof pages)[number]) =>
      page.evaluate(paintedAt, selector).catch(() => undefined)
    const seen = (await Promise.all(pages.map(look))).filter((time) => typeof time === 'number')
    if (seen.length > 0) return Math.min(...seen)
    await wait(100)
  }
  throw new Error(`Nothing was painted below ${selector}`)
}

/** From the start of a process until its browser has shown something below each selector, in ms. */
export async function startTimes(
  start: (port: number) => ChildProcess,
  selectors: string[],
): Promise<number[]> {
  const port = await freePort()
  const started = Date.now()
  const child = start(port)
  const ended = new Promise((resolve) => child.on('exit', resolve))
  await wait(LOOK_AFTER_MS)
  const browser = await connect(port)
  const times = await Promise.all(selectors.map((selector) => seenAt(browser, selector)))
  await browser.disconnect()
  child.kill('SIGTERM')
  await ended
  return times.map((time) => time - started)
}
