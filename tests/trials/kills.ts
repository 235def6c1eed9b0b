/*
 * Runs the program and the services over one temporary folder, lets the page write without end,
 * and kills one of the two after a random wait. What was confirmed as written is compared with the
 * files after each kill, and with page storage after each start of the program. That record
 * outlives the program and is handed on to the next writer. Losses are gathered over all rounds
 * and thrown at the end, so one loss doesn't end the trial.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { chatSession } from '../support/chatSession'
import { browserProcess } from '../support/killWithBrowser'
import { launchProgram } from '../support/launchProgram'
import type { Program } from '../support/launchProgram'
import { removeFolder } from '../support/removeFolder'
import { signIn } from '../support/signIn'
import { createFileCheck, readJson } from './keptFiles'
import { createKillableServices } from './killableServices'
import { writeEndlessly } from './writeEndlessly'
import type { Written } from './writeEndlessly'

const LATEST_KILL_MS = 1_500
/** Page storage reaches the disk within this time. */
const STORAGE_DELAY_MS = 1_500

/** Everything whose keeping was confirmed is there, or something newer. */
function findLosses(home: string, written: Written): string[] {
  const data = path.join(home, 'user-data')
  const userId = String(readJson(path.join(data, 'auth-store.json')).qf_userInfo?.user_id)
  const found: Record<string, () => number> = {
    sign: () => readJson(path.join(data, 'auth-store.json')).trial,
    models: () => readJson(path.join(home, '.corvale/models.json'))[0].number,
    history: () => readJson(path.join(data, 'chat-cache', userId, 'trial/history.json')).turns[0],
  }
  return Object.entries(found).flatMap(([name, read]) => {
    const confirmed = written.latest(name)
    // With nothing confirmed yet the file may not exist, so it is not read.
    if (confirmed === 0) return []
    const kept = read()
    // A write can reach the disk before its confirmation is noted: after a confirmed 7, an 8 on
    // disk is fine and a 6 is a loss.
    return kept >= confirmed ? [] : [`${name} went back from ${confirmed} to ${kept}`]
  })
}

/** Kills the program, or the services, at random moments while both write. */
export async function run(count: number): Promise<void> {
  const home = mkdtempSync(path.join(tmpdir(), 'crv-kills-'))
  const services = await createKillableServices(path.join(home, 'services'))
  const machine = { home, services, said: services.said }
  const check = createFileCheck(home)
  const problems: string[] = []
  let program: Program | undefined
  let browserId = 0
  let written: Written | undefined

  async function start(): Promise<void> {
    const expected = written?.latest('tasks', STORAGE_DELAY_MS) ?? 0
    program = await launchProgram(machine)
    const { page } = program
    browserId = await browserProcess(program)
    await page.waitForFunction(() => window.UserStorage)
    if (!(await page.evaluate(() => window.api.getAuthToken()))) {
      // The first start has no record and no sign-in to lose; any later one must find the sign-in
      // of the run before.
      if (written) problems.push('the sign-in is lost')
      await signIn(page, machine)
    }
    await page.waitForFunction(() => window.AuthUtils!.isLoggedIn())
    const tasks = await page.evaluate(() => window.UserStorage!.get<number[]>('trial', [0])![0]!)
    if (tasks < expected) problems.push(`page storage went back from ${expected} to ${tasks}`)
    written = await writeEndlessly(page, chatSession('trial'), written)
  }

  try {
    for (let round = 1; round <= count; round++) {
      if (!program) await start()
      await wait(Math.random() * LATEST_KILL_MS)
      const victim = round % 2 === 0 ? 'services' : 'program'
      if (victim === 'services') await services.kill()
      else {
        // The browser goes with it, since its pipe breaks; every other time it is killed as well.
        process.kill(program!.processId, 'SIGKILL')
        // Rounds 1, 5 and 9 kill the browser too, rounds 3 and 7 leave it to end by itself.
        if (round % 4 === 1) process.kill(browserId, 'SIGKILL')
        await program!.exited
        // Makes the next round start the program anew, and keeps the cleanup from killing it
        // twice.
        program = undefined
      }
      // The files are looked at before the victim runs again, so a start can't mend or replace
      // what the kill left behind.
      const found = [...check(), ...findLosses(home, written!)]
      problems.push(...found)
      console.log(`${round}/${count} ${victim}: ${found.join(', ') || 'all files are there'}`)
      if (victim === 'services') await services.start()
    }
  } finally {
    await program?.kill()
    await services.kill().catch(() => {})
    // After a problem the folder stays, as the error points to it.
    if (problems.length === 0) await removeFolder(home)
  }
  if (problems.length > 0) throw new Error(`${problems.join('\n')}\nSee ${home}`)
}
