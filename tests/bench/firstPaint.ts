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

/** When the first page that is not blank was painted, in ms since 1970. */
async function paintedAt(browser: Browser, isWanted: (url: string) => boolean): Promise<number> {
  for (;;) {
    const pages = (await browser.pages()).filter((page) => isWanted(page.target().url()))
    const times = await Promise.all(
      pages.map((page) =>
        page
          .evaluate(() => {
            const [paint] = performance.getEntriesByName('first-paint')
            return paint && performance.timeOrigin + paint.startTime
          })
          .catch(() => undefined),
      ),
    )
    const painted = times.filter((time) => time !== undefined)
    if (painted.length > 0) return Math.min(...painted)
    await wait(10)
  }
}

async function measure(
  start: (port: number, folder: string) => ChildProcess,
  isWanted: (url: string) => boolean,
): Promise<number> {
  const folder = mkdtempSync(path.join(tmpdir(), 'crv-bench-'))
  const port = await freePort()
  const started = Date.now()
  const child = start(port, folder)
  const ended = new Promise((resolve) => child.on('exit', resolve))
  const browser = await connect(port)
  const time = (await paintedAt(browser, isWanted)) - started
  await browser.disconnect()
  child.kill('SIGTERM')
  await ended
  await removeFolder(folder)
  return time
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

/** In turns, so that a busy moment of the machine meets both. */
export async function benchFirstPaint(): Promise<void> {
  const bare: number[] = []
  const own: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    bare.push(await measure(startBare, (url) => url === EMPTY_PAGE))
    own.push(await measure(startProgram, (url) => url.startsWith('http://page.localhost/')))
  }
  const [browser, program] = [median(bare), median(own)]
  const times = `(${program.toFixed(0)} ms to ${browser.toFixed(0)} ms)`
  row(
    'First paint, to the bare browser',
    `${(program / browser).toFixed(2)} times ${times}`,
    'at most 2 times',
  )
}
