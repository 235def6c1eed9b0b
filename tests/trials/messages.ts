/*
 * Sends numbered messages through the program, each under a random weather of the services and
 * followed by a random disruption or doing. Every message that was sent is remembered with its
 * task and its fate. From time to time, and after the last message, the weather is cleared and all
 * remembered messages are looked for in their tasks. A program that was ended along the way is
 * left undefined, and the next step that needs one starts it.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { enterApplication } from '../support/enterApplication'
import { launchProgram } from '../support/launchProgram'
import type { Program } from '../support/launchProgram'
import { removeFolder } from '../support/removeFolder'
import { canvasOf, openForTalk } from './canvasSpeaker'
import { disruptions } from './disruptions'
import { doings, SIGNED_OUT_DURING_UPLOAD } from './doings'
import { keepEvidence } from './evidence'
import { createKillableServices } from './killableServices'
import { pick } from './pick'
import { findProblems } from './saidMessages'
import type { Said } from './saidMessages'
import { createSpeaker } from './speaker'
import { HARDLY_MOVING, setWeather, WEATHERS } from './weathers'
import { writeMaterials } from './writeMaterials'

const LATEST_DISRUPTION_MS = 2_500
/**
 * Only tasks below this count are picked again. One turn may say two things, so a task with 7
 * messages can still end up with 9.
 */
const LONGEST_TASK = 8
/** So often everything that was said is looked for. */
const CHECK_EVERY = 25

/** Whoever has something else to do leaves a canvas though its agent is at work. */
function leaveWithoutDelay(): void {
  // This function runs inside the page, so it can use nothing from this module.
  setInterval(() => {
    for (const button of document.querySelectorAll('button'))
      if (button.textContent.trim() === '确认离开') button.click()
  }, 100)
}

/** Each message is there afterwards, once, answered or marked as unsent, whatever happened on its way. */
export async function run(count: number): Promise<void> {
  const home = mkdtempSync(path.join(tmpdir(), 'crv-messages-'))
  const services = await createKillableServices(path.join(home, 'services'))
  const machine = { home, services, said: services.said }
  const files = writeMaterials(home)
  const said: Said[] = []
  const problems = new Set<string>()
  const countIn = (taskId: string) => said.filter((one) => one.taskId === taskId).length
  let program: Program | undefined

  async function start(): Promise<Program> {
    const started = await launchProgram(machine)
    await started.page.setViewport({ width: 1400, height: 4000 })
    await started.page.evaluateOnNewDocument(leaveWithoutDelay)
    // The line before reaches only documents that load later; the one already open needs its own
    // call.
    await started.page.evaluate(leaveWithoutDelay)
    return started
  }

  /** Someone is signed in whatever happened before. */
  async function enter({ page }: Program): Promise<void> {
    await page.waitForFunction(() => window.AuthUtils && window.UserStorage)
    if (!(await page.evaluate(() => window.api.getAuthToken())))
      await enterApplication(page, machine)
  }

  async function note(found: string[]): Promise<void> {
    // Each check goes over all messages again, so a problem that persists comes back. Only its
    // first sighting is printed and gets evidence.
    const isNew = found.filter((problem) => !problems.has(problem))
    for (const problem of isNew) {
      console.log(`  ${problem}`)
      problems.add(problem)
    }
    if (isNew.length > 0 && program) await keepEvidence(program, home, `problem-${problems.size}`)
  }

  async function check(): Promise<void> {
    await setWeather(services.origin, {})
    program ??= await start()
    await enter(program)
    // Problems arrive task by task, and each is noted before the next task opens, so the evidence
    // shows the page where it was found.
    for await (const found of findProblems(program.page, said)) await note(found)
  }

  async function sayAndDisrupt(number: number): Promise<void> {
    await setWeather(services.origin, {})
    program ??= await start()
    await enter(program)
    const isOnCanvas = Math.random() < 0.4
    // What is out of sight isn't drawn.
    const short = said.filter(
      ({ taskId }) => countIn(taskId) < LONGEST_TASK && canvasOf(taskId) > 0 === isOnCanvas,
    )
    const earlier = Math.random() < 0.6 ? pick(short) : undefined
    const { page } = program
    const sayOnCanvas = isOnCanvas && (await openForTalk(page, machine, files, earlier))
    const fate = pick([...Object.keys(disruptions), ...Object.keys(doings)])
    // Signing out during an upload needs an upload that is still under way, so this fate sets the
    // weather instead of leaving it to chance.
    const isUploading = fate === SIGNED_OUT_DURING_UPLOAD
    const weather = isUploading ? 'hardly moving' : pick(['well', ...Object.keys(WEATHERS)])
    await setWeather(services.origin, isUploading ? HARDLY_MOVING : WEATHERS[weather]!)
    // Squaring favours short delays: a random 0.5 gives 625 ms, not 1250.
    const delay = Math.round(Math.random() ** 2 * LATEST_DISRUPTION_MS)
    const story = `services ${weather}, ${fate} after ${delay} ms`
    console.log(`${number}/${count} ${story}`)
    const spoken = await (sayOnCanvas
      ? sayOnCanvas(number)
      : createSpeaker(page, files).say(number, earlier))
    said.push(...spoken.map((message) => ({ ...message, fate: story })))
    console.log(`  ${spoken[0]!.how}`)
    // All messages of the task spoken to last may now appear more than once, earlier ones
    // included. Marks from former rounds stay.
    if (fate === 'repeated')
      for (const one of said) one.mayRepeat ||= one.taskId === spoken.at(-1)!.taskId
    await wait(delay)
    // A doing leaves the program in place. A disruption answers whether the program is gone, and
    // then the next step starts another.
    if (doings[fate]) await doings[fate](page, machine)
    else if (await disruptions[fate]!(program, services)) program = undefined
  }

  try {
    for (let number = 1; number <= count; number++) {
      try {
        await sayAndDisrupt(number)
      } catch (error) {
        // Noted before the kill, since the evidence is taken from the running program.
        await note([`message ${number} could not be sent: ${(error as Error).stack}`])
        await program?.kill()
        program = undefined
      }
      // With a count of 60, checks follow messages 25, 50 and 60.
      if (number % CHECK_EVERY === 0 || number === count) await check()
    }
  } finally {
    await program?.kill()
    await services.kill().catch(() => {})
    if (problems.size === 0) await removeFolder(home)
  }
  if (problems.size > 0) throw new Error(`${[...problems].join('\n')}\nSee ${home}`)
}
