import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'
import type { Browser } from 'puppeteer-core'
import { findBrowser } from '../../src/shell/launch/findBrowser'
import { freePort } from '../support/freePort'
import { median, row } from './statistics'
import { removeFolder } from '../support/removeFolder'

const ROUNDS = 7
const PROGRAM = path.resolve(import.meta.dirname, '../../dist/main.js')
const EMPTY_PAGE = 'data:text/html,<title>empty</title><body>.'

async function connect(port: number): Promise<Browser> {
  for (;;)
    try {
      return await puppeteer.connect({ browserURL: `http://127.0.0.1:${port}` })
    } catch {
      await wait(10)
    }
}

/** Runs in each page; answers the time since 1970 once there is something to see. */
type Look = () => number | undefined

const whenPainted: Look = () => {
  const [paint] = performance.getEntriesByName('first-paint')
  return paint && performance.timeOrigin + paint.startTime
}

/** Where nobody is signed in, this is what users read first. */
const whenReadable: Look = () =>
  document.querySelector('.signed-out button') ? Date.now() : undefined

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

/** From the start of the process until each look has found something, in ms. */
async function measure(
  start: (port: number, folder: string) => ChildProcess,
  isWanted: (url: string) => boolean,
  looks: Look[],
): Promise<number[]> {
  const folder = mkdtempSync(path.join(tmpdir(), 'crv-bench-'))
  const port = await freePort()
  const started = Date.now()
  const child = start(port, folder)
  const ended = new Promise((resolve) => child.on('exit', resolve))
  const browser = await connect(port)
  const times = await Promise.all(looks.map((look) => seenAt(browser, isWanted, look)))
  await browser.disconnect()
  child.kill('SIGTERM')
  await ended
  await removeFolder(folder)
  return times.map((time) => time - started)
}

const startBare = (port: number, folder: string) =>
  spawn(
    findBrowser(),
    [
      '--headless',
      '--no-first-run',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      `--remote-debugging-port=${port}`,
      `--user-data-dir=${folder}`,
      `--app=${EMPTY_PAGE}`,
    ],
    { stdio: 'ignore' },
  )

const startProgram = (port: number, folder: string) =>
  spawn(
    process.execPath,
    [PROGRAM, '--headless', `--remote-debugging-port=${port}`, `--user-data-dir=${folder}/data`],
    { stdio: 'ignore', env: { ...process.env, HOME: folder, QUENLOFT_HARNESS: '1' } },
  )

const isOwnPage = (url: string) => url.startsWith('http://page.localhost/')

/** In turns, so that a busy moment of the machine meets both. */
export async function benchFirstPaint(): Promise<void> {
  const bare: number[] = []
  const splash: number[] = []
  const content: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    const [empty] = await measure(startBare, (url) => url === EMPTY_PAGE, [whenPainted])
    const [first, readable] = await measure(startProgram, isOwnPage, [whenPainted, whenReadable])
    bare.push(empty!)
    splash.push(first!)
    content.push(readable!)
  }
  const browser = median(bare)
  const compare = (what: string, program: number, aim: string) => {
    const times = `(${program.toFixed(0)} ms to ${browser.toFixed(0)} ms)`
    row(`${what}, to the bare browser`, `${(program / browser).toFixed(2)} times ${times}`, aim)
  }
  compare('Splash', median(splash), 'at most 1.5 times')
  compare('Main window', median(content), 'at most 2.5 times')
}
