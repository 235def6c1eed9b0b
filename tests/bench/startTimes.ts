import type { ChildProcess } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'
import type { Browser } from 'puppeteer-core'
import { freePort } from '../support/freePort'

async function connect(port: number): Promise<Browser> {
  for (;;)
    try {
      return await puppeteer.connect({ browserURL: `http://127.0.0.1:${port}` })
    } catch {
      await wait(10)
    }
}

/** Runs in each page; answers the time since 1970 once there is something to see. */
export type Look = () => number | undefined

async function seenAt(
  browser: Browser,
  isWanted: (url: string) => boolean,
  look: Look,
): Promise<number> {
  for (;;) {
    const pages = (await browser.pages()).filter((page) => isWanted(page.target().url()))
    const times = await Promise.all(pages.map((page) => page.evaluate(look).catch(() => undefined)))
    const seen = times.filter((time) => typeof time === 'number')
    if (seen.length > 0) return Math.min(...seen)
    await wait(10)
  }
}

/** From the start of a process until each look has found something in its browser, in ms. */
export async function startTimes(
  start: (port: number) => ChildProcess,
  isWanted: (url: string) => boolean,
  looks: Look[],
): Promise<number[]> {
  const port = await freePort()
  const started = Date.now()
  const child = start(port)
  const ended = new Promise((resolve) => child.on('exit', resolve))
  const browser = await connect(port)
  const times = await Promise.all(looks.map((look) => seenAt(browser, isWanted, look)))
  await browser.disconnect()
  child.kill('SIGTERM')
  await ended
  return times.map((time) => time - started)
}
