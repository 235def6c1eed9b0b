import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { enterApplication } from '../support/enterApplication'
import { launchProgram } from '../support/launchProgram'
import type { Program } from '../support/launchProgram'
import { removeFolder } from '../support/removeFolder'
import { disruptions } from './disruptions'
import { createKillableServices } from './killableServices'
import { findProblems } from './saidMessages'
import type { Said } from './saidMessages'
import { createSpeaker } from './speaker'

const LATEST_DISRUPTION_MS = 2_500
const LONGEST_TASK = 8
/** So often everything that was said is looked for. */
const CHECK_EVERY = 25

const pick = <T>(list: T[]) => list[Math.floor(Math.random() * list.length)]

/** Each message is there afterwards, once, answered or marked as unsent, whatever happened on its way. */
export async function run(count: number): Promise<void> {
  const home = mkdtempSync(path.join(tmpdir(), 'crv-messages-'))
  const services = await createKillableServices(path.join(home, 'services'))
  const machine = { home, services, said: services.said }
  const file = path.join(home, 'brief.txt')
  writeFileSync(file, 'Draw a poster. '.repeat(50_000))
  const said: Said[] = []
  const problems = new Set<string>()
  const countIn = (taskId: string) => said.filter((one) => one.taskId === taskId).length
  let program: Program | undefined

  async function start(): Promise<Program> {
    const started = await launchProgram(machine)
    await started.page.setViewport({ width: 1400, height: 4000 })
    await started.page.waitForFunction(() => window.AuthUtils && window.UserStorage)
    if (!(await started.page.evaluate(() => window.api.getAuthToken())))
      await enterApplication(started.page, machine)
    return started
  }

  async function check(): Promise<void> {
    program ??= await start()
    for (const problem of await findProblems(program.page, said)) {
      if (!problems.has(problem)) console.log(`  ${problem}`)
      problems.add(problem)
    }
  }

  try {
    for (let number = 1; number <= count; number++) {
      program ??= await start()
      const name = pick(Object.keys(disruptions))!
      // What is out of sight isn't drawn.
      const short = said.filter(({ taskId }) => countIn(taskId) < LONGEST_TASK)
      const message = await createSpeaker(program.page, file).say(
        number,
        Math.random() < 0.6 ? pick(short) : undefined,
      )
      const delay = Math.round(Math.random() ** 2 * LATEST_DISRUPTION_MS)
      said.push({ ...message, fate: `${name} after ${delay} ms` })
      await wait(delay)
      if (await disruptions[name]!(program, services)) program = undefined
      console.log(`${number}/${count} ${message.how}: ${said.at(-1)!.fate}`)
      if (number % CHECK_EVERY === 0 || number === count) await check()
    }
  } finally {
    await program?.kill()
    await services.kill().catch(() => {})
    if (problems.size === 0) await removeFolder(home)
  }
  if (problems.size > 0) throw new Error(`${[...problems].join('\n')}\nSee ${home}`)
}
