import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import type { Workplace } from '../support/launchProgram'
import { signIn } from '../support/signIn'
import { keepBusy } from './busyMachine'

/** Late enough for every request of the start to have been answered. */
const SETTLE_MS = 3_000

/** The program finds a sign-in that the backend refuses, and asks with it at once. */
function leaveStaleSignIn({ home }: Workplace, token: string): void {
  const userInfo = { userId: 'earlier', user_id: 'earlier', username: 'Earlier' }
  const auth = { token, expire: Math.floor(Date.now() / 1000) + 60_000, userInfo }
  const folder = path.join(home, 'user-data')
  mkdirSync(folder, { recursive: true })
  writeFileSync(path.join(folder, 'auth-store.json'), JSON.stringify({ qf_authData: auth }))
}

async function isKept(place: Workplace, isStale: boolean, lateMs: number): Promise<boolean> {
  if (isStale) leaveStaleSignIn(place, `stale-${Date.now()}`)
  const program = await launchProgram(place)
  try {
    const signedIn = signIn(program.page, place)
    // The refusal of the old sign-in comes while the new one is under way, or after it.
    place.services.faults.set({ delayMs: lateMs })
    await signedIn
    const token = await program.page.evaluate(() => window.api.getAuthToken())
    await wait(SETTLE_MS)
    await program.page.waitForFunction(() => window.AuthUtils?.zobrinRequest)
    const later = await program.page.evaluate(async () => [
      await window.api.getAuthToken(),
      window.AuthUtils!.getAuthToken(),
    ])
    return token !== '' && later.every((one) => one === token)
  } finally {
    place.services.faults.reset()
    await program.kill()
  }
}

/** Each sign-in is kept, however early it comes and whatever was there before. */
export async function run(count: number): Promise<void> {
  const place = await createWorkplace()
  const stop = keepBusy()
  let lost = 0
  try {
    for (let start = 1; start <= count; start++) {
      const [isStale, lateMs] = [start % 2 === 0, (start % 5) * 50]
      const kept = await isKept(place, isStale, lateMs)
      if (!kept) lost++
      const before = isStale ? 'a stale sign-in' : 'the last sign-in'
      console.log(`${start}/${count} after ${before}, ${lateMs} ms late: ${kept ? 'kept' : 'LOST'}`)
    }
  } finally {
    stop()
    await place.dispose()
  }
  if (lost > 0) throw new Error(`${lost} of ${count} sign-ins were lost`)
}
