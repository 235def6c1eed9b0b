import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import { enterApplication } from '../support/enterApplication'
import { launchProgram } from '../support/launchProgram'
import type { Program } from '../support/launchProgram'
import { openCanvas } from '../support/openCanvas'
import { removeFolder } from '../support/removeFolder'
import { createBoardWorker, readShownBoard } from './boardWorker'
import type { ShownBoard } from './boardWorker'
import { disruptions } from './disruptions'
import { createKillableServices } from './killableServices'

const LATEST_DISRUPTION_MS = 1_500
const MOST_WORKS = 4
/** What waited goes out as soon as the canvas is open. */
const ARRIVAL_MS = 30_000
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
/** Nothing means a reload, once the services are well again. */
const FATES = ['nothing', 'program killed', 'program and browser killed', 'browser killed'] as const

const pick = <T>(list: readonly T[]) => list[Math.floor(Math.random() * list.length)]!

/** Whatever was done on a board is on it afterwards, once, whatever became of program and services. */
export async function run(count: number): Promise<void> {
  const home = mkdtempSync(path.join(tmpdir(), 'crv-canvas-'))
  const services = await createKillableServices(path.join(home, 'services'))
  const machine = { home, services, said: services.said }
  const picture = path.join(home, 'dot.png')
  writeFileSync(picture, Buffer.from(PIXEL, 'base64'))
  const problems: string[] = []
  let program: Program | undefined
  let canvasId = 0
  let token = ''

  const setFaults = (faults: object) =>
    fetch(`${services.origin}/control/faults`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(faults),
    })
  const ask = async (request: string, body?: object) =>
    (
      await fetch(`${services.origin}/zobrin/canvas/v1/${request}`, {
        method: body ? 'POST' : 'GET',
        headers: { 'content-type': 'application/json', authorization: token },
        body: body && JSON.stringify(body),
      })
    ).json()

  const weathers: Record<string, () => Promise<unknown>> = {
    well: async () => {},
    slow: () => setFaults({ delayMs: 3_000 }),
    failing: () => setFaults({ status: { path: '/zobrin/canvas', status: 503, times: 1_000 } }),
    away: services.kill,
  }

  async function open(): Promise<ShownBoard> {
    if (program) await program.page.reload()
    program ??= await launchProgram(machine)
    const { page } = program
    await page.setViewport({ width: 1500, height: 900 })
    await page.waitForFunction(() => window.AuthUtils && window.UserStorage)
    if (!canvasId) {
      await enterApplication(page, machine)
      token = await page.evaluate(() => window.api.getAuthToken())
      canvasId = Number((await ask('project/create', { title: 'Board' })).canvas.id)
    }
    // Before its first page is there, a start goes to no other.
    await page.waitForSelector('.home, .canvas-editor')
    await openCanvas(page, canvasId)
    return readShownBoard(page)
  }

  /** The services hold as much as the board shows. */
  async function hasArrived({ cards, lines }: ShownBoard): Promise<boolean> {
    const end = Date.now() + ARRIVAL_MS
    while (Date.now() < end) {
      const { nodes, edges } = await ask(`canvas/get?canvas_id=${canvasId}`)
      if (nodes.length === cards.length && edges.length === lines) return true
      await wait(500)
    }
    return false
  }

  try {
    await open()
    for (let round = 1; round <= count; round++) {
      const { page } = program!
      const weather = pick(Object.keys(weathers))
      await weathers[weather]!()
      const work = createBoardWorker(page, picture)
      const done: string[] = []
      for (let left = Math.ceil(Math.random() * MOST_WORKS); left > 0; left--)
        done.push(await work(round * 10 + left))
      await wait(Math.random() * LATEST_DISRUPTION_MS)
      const before = await readShownBoard(page)
      const fate = pick(FATES)
      if (await disruptions[fate]!(program!, services)) program = undefined
      if (weather === 'away') await services.start()
      await fetch(`${services.origin}/control/faults`, { method: 'DELETE' })

      const after = await open()
      const found: string[] = []
      if (!isDeepStrictEqual(after, before))
        found.push(`was ${JSON.stringify(before)}, is ${JSON.stringify(after)}`)
      if (!(await hasArrived(after))) found.push('the services hold something else')
      const story = `${done.join(', ')}; services ${weather}; ${fate}`
      problems.push(...found.map((one) => `${round}: ${story}: ${one}`))
      console.log(`${round}/${count} ${story}: ${found.join(', ') || 'the board is as it was'}`)
    }
  } finally {
    await program?.kill()
    await services.kill().catch(() => {})
    if (problems.length === 0) await removeFolder(home)
  }
  if (problems.length > 0) throw new Error(`${problems.join('\n')}\nSee ${home}`)
}
