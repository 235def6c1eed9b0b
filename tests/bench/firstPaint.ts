/*
 * Compares how long the program takes to reach three points on screen with how long a bare browser
 * takes to show a tiny page. Each round starts the browser and the signed-out program in new
 * folders, then the signed-in program in a home that was prepared once. startTimes is given a way
 * to start a process on a port and the selectors to look for, and its times are read in the order
 * of those selectors. The results are ratios of medians, so that the speed of the machine weighs
 * less.
 */
import { spawn } from 'node:child_process'
import type { ChildProcess } from 'node:child_process'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { findBrowser } from '../../src/shell/launch/findBrowser'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { removeFolder } from '../support/removeFolder'
import { startTimes } from './startTimes'
import { median, row } from './statistics'

/**
 * Being odd, it makes the median one of the measured times.
 */
const ROUNDS = 7
const PROGRAM = path.resolve(import.meta.dirname, '../../dist/main.js')
const EMPTY_PAGE = 'data:text/html,<title>empty</title><body>.'

const SPLASH = '#subtitle'
/** What users read first, where nobody is signed in. */
const SIGN_IN = '.signed-out'
/** It takes the user's first task. */
const HOME = '.home'

/**
 * Chromium does not start with its sandbox as root, hence the extra flag there. Windows has no
 * getuid, so the optional call gives undefined and the flag stays out.
 */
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

/** What an earlier start has found out about the displays, which this machine lacks. */
const SCREEN = { workAreas: [{ x: 0, y: 0, width: 1920, height: 1080 }], prefersDark: false }

/**
 * The user data lies under home, so a new folder gives a first start and a used one continues
 * where it was. The screen file has to be written before the process is spawned. The given env is
 * spread last and wins over inherited variables.
 */
function startProgram(port: number, home: string, env: NodeJS.ProcessEnv = {}): ChildProcess {
  const userData = path.join(home, 'user-data')
  mkdirSync(userData, { recursive: true })
  writeFileSync(path.join(userData, 'screen.json'), JSON.stringify(SCREEN))
  return spawn(
    process.execPath,
    [PROGRAM, '--headless', `--remote-debugging-port=${port}`, `--user-data-dir=${userData}`],
    { stdio: 'ignore', env: { ...process.env, HOME: home, QUENLOFT_HARNESS: '1', ...env } },
  )
}

async function inNewFolder<T>(work: (folder: string) => Promise<T>): Promise<T> {
  const folder = mkdtempSync(path.join(tmpdir(), 'crv-bench-'))
  const result = await work(folder)
  // The folder is removed only after work has resolved, since the process started in it keeps its
  // data there.
  await removeFolder(folder)
  return result
}

const startAnew = (start: (port: number, folder: string) => ChildProcess, selectors: string[]) =>
  inNewFolder((folder) => startTimes((port) => start(port, folder), selectors))

/** In turns, so that a busy moment of the machine meets both. */
export async function benchFirstPaint(): Promise<void> {
  const place = await createWorkplace()
  // This launch is not timed. What it leaves in the home is what the signed-in starts find in each
  // round.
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
    const [bare] = await startAnew(startBare, ['body'])
    const [splash, content] = await startAnew(startProgram, [SPLASH, SIGN_IN])
    const [home] = await startTimes(startSignedIn, [HOME])
    times.bare.push(bare!)
    times.splash.push(splash!)
    times.content.push(content!)
    times.home.push(home!)
  }
  await place.dispose()

  const browser = median(times.bare)
  // With a median of 300 ms for the browser and 420 ms for the program, the row reads 1.40 times
  // (420 ms to 300 ms).
  const compare = (what: string, found: number[], aim: string) => {
    const program = median(found)
    const inFull = `(${program.toFixed(0)} ms to ${browser.toFixed(0)} ms)`
    row(`${what}, to the bare browser`, `${(program / browser).toFixed(2)} times ${inFull}`, aim)
  }
  compare('Splash', times.splash, 'at most 1.5 times')
  compare('Main window', times.content, 'at most 2.5 times')
  compare('Home page, signed in', times.home, 'at most 2.5 times')
}
