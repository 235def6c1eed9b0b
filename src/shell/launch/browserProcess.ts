import { spawn } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import type { Readable, Writable } from 'node:stream'
import { createConnection } from '../browser/connection'
import type { Connection } from '../browser/connection'
import type { Rectangle } from '../types'
import { browserArguments, commonArguments } from './browserArguments'
import type { LaunchOptions } from './browserArguments'
import { browserEnvironment } from './browserEnvironment'
import { findBrowser } from './findBrowser'
import { requireDisplay } from './requireDisplay'

export interface BrowserProcess {
  connection: Connection
  /** False when it ended at once, as it does while another one on the same profile is closing. */
  started: Promise<boolean>
  exited: Promise<number | null>
  /** Opens another window without browser controls. */
  openAppWindow(url: string): Promise<void>
  close(): Promise<void>
}

const CLOSE_PATIENCE_MS = 3_000

/** A blank page in the window's own colour, so that nothing flashes before the real one. */
export const blankPage = (id: number, title: string, color = '#ffffff') =>
  `data:text/html;charset=utf-8,${encodeURIComponent(`<title>${title}</title><body id="${id}" style="background:${color}">`)}`

export const isBlankPage = (url: string) => /^(data|about):/.test(url)

export function startBrowser(
  options: LaunchOptions,
  firstPage: string,
  bounds: Partial<Rectangle>,
): BrowserProcess {
  const program = findBrowser()
  if (!options.harness.headless) requireDisplay()
  const env = browserEnvironment()
  mkdirSync(options.profile, { recursive: true })
  const child = spawn(program, [...browserArguments(options, bounds), `--app=${firstPage}`], {
    env,
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    windowsHide: false,
  })
  const exited = new Promise<number | null>((resolve) => {
    child.on('exit', resolve)
    // A program that can't be run never exits.
    child.on('error', () => resolve(null))
  })
  const connection = createConnection(child.stdio[3] as Writable, child.stdio[4] as Readable)
  const started = new Promise<boolean>((resolve, reject) => {
    child.on('error', reject)
    child.on('exit', () => resolve(false))
    connection.browser.send('Browser.getVersion').then(
      () => resolve(true),
      // One of the two events above says what happened.
      () => {},
    )
  })

  return {
    connection,
    started,
    exited,
    async openAppWindow(url) {
      if (options.harness.headless) {
        await connection.browser.send('Target.createTarget', { url, newWindow: true })
        return
      }
      // The running browser takes the address over, and this process ends.
      const messenger = spawn(program, [...commonArguments(options), `--app=${url}`], {
        env,
        stdio: 'ignore',
      })
      // Without a running browser it would become one itself, out of reach.
      void exited.then(() => messenger.kill())
      await new Promise((resolve, reject) => {
        messenger.on('exit', resolve)
        messenger.on('error', reject)
      })
    },
    async close() {
      await connection.browser.send('Browser.close').catch(() => {})
      const patience = setTimeout(() => child.kill(), CLOSE_PATIENCE_MS)
      await exited
      clearTimeout(patience)
    },
  }
}
