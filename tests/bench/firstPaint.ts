import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { findBrowser } from '../../src/shell/launch/findBrowser'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { removeFolder } from '../support/removeFolder'
import { startTimes } from './startTimes'
import type { Look } from './startTimes'
import { median, row } from './statistics'

const ROUNDS = 7
const PROGRAM = path.resolve(import.meta.dirname, '../../dist/main.js')
const EMPTY_PAGE = 'data:text/html,<title>empty</title><body>.'

const whenPainted: Look = () => {
  const [paint] = performance.getEntriesByName('first-paint')
  return paint && performance.timeOrigin + paint.startTime
}

/** Where nobody is signed in, this is what users read first. */
const whenReadable: Look = () =>
  document.querySelector('.signed-out button') ? Date.now() : undefined

/** The home page takes the user's first task. */
const whenWritable: Look = () =>
  document.querySelector('.home [data-lexical-editor][contenteditable=true]')
    ? Date.now()
    : undefined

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

const startProgram = (port: number, home: string, env: NodeJS.ProcessEnv = {}) =>
  spawn(
    process.execPath,
    [PROGRAM, '--headless', `--remote-debugging-port=${port}`, `--user-data-dir=${home}/user-data`],
    { stdio: 'ignore', env: { ...process.env, HOME: home, QUENLOFT_HARNESS: '1', ...env } },
  )

const isEmptyPage = (url: string) => url === EMPTY_PAGE
const isOwnPage = (url: string) => url.startsWith('http://page.localhost/')

async function inNewFolder<T>(work: (folder: string) => Promise<T>): Promise<T> {
  const folder = mkdtempSync(path.join(tmpdir(), 'crv-bench-'))
  const result = await work(folder)
  await removeFolder(folder)
  return result
}

const startAnew = (
  start: (port: number, folder: string) => ChildProcess,
  isWanted: (url: string) => boolean,
  looks: Look[],
) => inNewFolder((folder) => startTimes((port) => start(port, folder), isWanted, looks))

/** In turns, so that a busy moment of the machine meets both. */
export async function benchFirstPaint(): Promise<void> {
  const place = await createWorkplace()
  const program = await launchProgram(place)
  await enterApplication(program.page, place)
  await program.quit()
  // The first launch has written it.
  const config = { QUENLOFT_CONFIG: path.join(place.home, 'config.json') }
  const startSignedIn = (port: number) => startProgram(port, place.home, config)

  const times: Record<'bare' | 'splash' | 'content' | 'home', number[]> = {
    bare: [],
    splash: [],
    content: [],
    home: [],
  }
  for (let round = 0; round < ROUNDS; round++) {
    const [bare] = await startAnew(startBare, isEmptyPage, [whenPainted])
    const [splash, content] = await startAnew(startProgram, isOwnPage, [whenPainted, whenReadable])
    const [home] = await startTimes(startSignedIn, isOwnPage, [whenWritable])
    times.bare.push(bare!)
    times.splash.push(splash!)
    times.content.push(content!)
    times.home.push(home!)
  }
  await place.dispose()

  const browser = median(times.bare)
  const compare = (what: string, found: number[], aim: string) => {
    const program = median(found)
    const inFull = `(${program.toFixed(0)} ms to ${browser.toFixed(0)} ms)`
    row(`${what}, to the bare browser`, `${(program / browser).toFixed(2)} times ${inFull}`, aim)
  }
  compare('Splash', times.splash, 'at most 1.5 times')
  compare('Main window', times.content, 'at most 2.5 times')
  compare('Home page, signed in', times.home, 'at most 2.5 times')
}
