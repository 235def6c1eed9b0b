/*
 * Runs rounds of random work on boards while services and program are troubled, and compares each
 * board afterwards with what it last showed. A round opens a board, sets a weather for the
 * services, works, lets a fate strike, makes the services well and opens the board again. What is
 * shown is then checked against the earlier view and against what the services have stored.
 * `program` and `account` are shared by all the steps: the first is undefined while no program
 * runs, the second outlives it. Problems are gathered over the rounds and thrown together at the
 * end.
 */
import { mkdirSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import type { Faults } from '../../services/faults'
import type { CanvasDetail } from '../../src/renderer/canvasData/records'
import { enterApplication } from '../support/enterApplication'
import { launchProgram } from '../support/launchProgram'
import type { Program } from '../support/launchProgram'
import { removeFolder } from '../support/removeFolder'
import { createBoardWorker, pick } from './boardWorker'
import { disruptions } from './disruptions'
import { createOrganizer } from './organizer'
import { createKillableServices } from './killableServices'
import { readShownBoard } from './shownBoard'
import type { ShownBoard } from './shownBoard'
import { SOME_PAGE } from './speaker'
import { findDifferences } from './storedBoard'
import { setWeather } from './weathers'

const LATEST_DISRUPTION_MS = 1_500
/**
 * Twice this many numbers are used in a round; above 5, those of the first and the second canvas
 * would overlap.
 */
const MOST_WORKS = 4
/** Nothing means a reload, once the services are well again. */
const FATES = [
  'nothing',
  'reload',
  'close',
  'program killed',
  'program and browser killed',
  'browser killed',
  'services killed',
  'another account',
] as const

/**
 * The token is kept so that the services can be asked about a board whichever account the program
 * is signed in with.
 */
interface Board {
  phone: string
  id: number
  token: string
}

/** Whatever was done on a board is on it afterwards, once, whatever became of program and services. */
export async function run(count: number): Promise<void> {
  const home = mkdtempSync(path.join(tmpdir(), 'crv-canvas-'))
  const services = await createKillableServices(path.join(home, 'services'))
  const machine = { home, services, said: services.said }
  const pictures = path.join(home, 'pictures')
  mkdirSync(pictures)
  const problems: string[] = []
  const boards: Board[] = []
  let program: Program | undefined
  let account = ''

  const setFaults = (faults: Faults) => setWeather(services.origin, faults)
  // A body makes it a POST, none a GET. It goes past the program, so the answer tells what the
  // services hold and not what the program remembers.
  const ask = async (token: string, request: string, body?: object) =>
    (
      await fetch(`${services.origin}/zobrin/canvas/v1/${request}`, {
        method: body ? 'POST' : 'GET',
        headers: { 'content-type': 'application/json', authorization: token },
        body: body && JSON.stringify(body),
      })
    ).json()

  // Only requests under the canvas path are named, with a count far above what a round is likely
  // to send, so that the trouble lasts until the faults are set anew.
  const answerAll = (status: number, isCarriedOut = false) =>
    setFaults({ status: { path: '/zobrin/canvas', status, times: 1_000, isCarriedOut } })
  const organizeAndCheck = createOrganizer(setFaults)
  const weathers: Record<string, () => Promise<unknown>> = {
    well: async () => {},
    slow: () => setFaults({ delayMs: 3_000 }),
    failing: () => answerAll(503),
    'hidden by something else': () => answerAll(pick([403, 404])!),
    'losing answers': () => answerAll(502, true),
    away: services.kill,
  }

  // Launches only when no program runs, so it can be called before any step. The account stays set
  // across a launch, as the new program is expected to be signed in still.
  async function start(): Promise<Program> {
    program ??= await launchProgram(machine)
    const { page } = program
    await page.setViewport({ width: 1500, height: 900 })
    await page.waitForFunction(() => window.AuthUtils && window.UserStorage)
    // Before its first page is there, a start goes to no other.
    if (account) await page.waitForSelector(SOME_PAGE)
    return program
  }

  async function signIn(phone: string): Promise<void> {
    const { page } = await start()
    // Somebody is signed in already, so the program is first brought to its home page, from where
    // the accounts are changed.
    if (account) {
      await page.evaluate(() => void (location.hash = '/'))
      await page.waitForSelector('.home')
    }
    await enterApplication(page, machine, phone)
    account = phone
  }

  // Brings the board's own account in if needed, opens the board and reads it. It needs services
  // that answer.
  async function show({ phone, id }: Board): Promise<ShownBoard> {
    const { page } = await start()
    if (account !== phone) await signIn(phone)
    const address = `#/canvas/${id}`
    // What is open already is read anew.
    if (await page.evaluate((hash) => location.hash === hash, address)) await page.reload()
    else
      await page.evaluate((hash) => {
        // The old board is marked, and the wait below takes only a board without the mark.
        // Otherwise the former canvas, still on the page for a moment, could be read as the new
        // one.
        document.querySelector('.board')?.setAttribute('title', 'former')
        location.hash = hash
      }, address)
    await page.waitForSelector('.canvas-editor[data-ready=true] .board:not([title])')
    return readShownBoard(page)
  }

  async function makeBoards(phone: string, many: number): Promise<void> {
    await signIn(phone)
    // Read from the page after signing in, so it belongs to the account that the boards are made
    // for.
    const token = await program!.page.evaluate(() => window.api.getAuthToken())
    for (let left = many; left > 0; left--) {
      const { canvas } = await ask(token, 'project/create', { title: 'Board' })
      boards.push({ phone, id: Number(canvas.id), token })
    }
  }

  /** Answers what was done, and what the board then looked like. */
  async function workOn(round: number): Promise<[string, ShownBoard]> {
    // Takes the program as running with a board open, so `show` has to come first.
    const { page } = program!
    const work = createBoardWorker(page, pictures)
    const done: string[] = []
    for (let left = Math.ceil(Math.random() * MOST_WORKS); left > 0; left--)
      done.push(await work(round * 10 + left))
    // Up to a second and a half, so that trouble strikes sometimes amid the saving and sometimes
    // after it. The board is read after the pause, as close to the trouble as can be.
    await wait(Math.random() * LATEST_DISRUPTION_MS)
    return [done.join(', '), await readShownBoard(page)]
  }

  try {
    // Two boards of one account allow a second canvas in a round; the other account is there to
    // change to.
    await makeBoards('13800000001', 2)
    await makeBoards('13800000002', 1)
    for (let round = 1; round <= count; round++) {
      if (Math.random() < 0.4) {
        await start()
        const [trouble, found] = await organizeAndCheck(program!.page, account, round)
        problems.push(...found.map((one) => `${round}: organized against ${trouble}: ${one}`))
        console.log(`${round}/${count} organized against ${trouble}: ${found.join(', ') || 'well'}`)
      }
      const first = pick(boards)!
      await show(first)
      const weather = pick(Object.keys(weathers))!
      // Set only after the board is open, because opening it needs the services.
      await weathers[weather]!()
      const [done, before] = await workOn(round)
      let story = done
      // Keeps what each board of this round last showed, which is what it must show again.
      const left = new Map([[first, before]])
      // A canvas can't be opened while the services fail.
      const second = boards.find((one) => one.phone === first.phone && one !== first)
      if (second && /well|slow/.test(weather) && Math.random() < 0.4) {
        await show(second)
        const [more, shown] = await workOn(round + 0.5)
        left.set(second, shown)
        story += `; on another canvas ${more}`
      }

      // Services that are away can't be killed once more.
      const fate = pick(FATES.filter((one) => weather !== 'away' || one !== 'services killed'))!
      if (fate === 'another account') {
        // Nobody can sign in without them.
        if (weather === 'away') await services.start()
        await signIn(boards.find(({ phone }) => phone !== first.phone)!.phone)
      } else {
        // True means that the program has ended. With `program` undefined, the next `start`
        // launches another.
        if (await disruptions[fate]!(program!, services)) program = undefined
        // Only now, so that the fate has struck while the services were still away.
        if (weather === 'away') await services.start()
      }
      // The faults end before anything is opened, as the checks are about what was kept and not
      // about how trouble looks.
      await setFaults({})
      if (fate === 'nothing') await program!.page.reload()

      const found: string[] = []
      for (const [board, shown] of left) {
        const after = await show(board)
        if (!isDeepStrictEqual(after, shown))
          found.push(`was ${JSON.stringify(shown)}, is ${JSON.stringify(after)}`)
        // Handed over as a function, so that the stored board can be asked for more than once.
        const read = (): Promise<CanvasDetail> =>
          ask(board.token, `canvas/get?canvas_id=${board.id}`)
        found.push(...(await findDifferences(read, after)))
      }
      story += `; services ${weather}; ${fate}`
      problems.push(...found.map((one) => `${round}: ${story}: ${one}`))
      console.log(`${round}/${count} ${story}: ${found.join(', ') || 'all is as it was'}`)
    }
  } finally {
    await program?.kill()
    await services.kill().catch(() => {})
    // With problems the folder stays, since the error names it as the place to look.
    if (problems.length === 0) await removeFolder(home)
  }
  // Stands after the cleaning up, so program and services have ended before the run fails.
  if (problems.length > 0) throw new Error(`${problems.join('\n')}\nSee ${home}`)
}
