/*
 * Holds what a user may do while a message is under way, by names that a trial can pick from. Each
 * gets the page and the place to sign in to. Those that sign out come back with the usual account,
 * so that the trial can go on with the same tasks. Those that change the services' faults clear
 * them before signing in again.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { useChat } from '../support/chat'
import { enterApplication } from '../support/enterApplication'
import type { SignInPlace } from '../support/signIn'
import { pick } from './pick'
import { setWeather } from './weathers'

const OTHER_USER = '13800000002'

async function signOut(page: Page): Promise<void> {
  await page.locator('#btn-settings').click()
  await page.locator('#user-menu-logout').click()
  await page.waitForSelector('.signed-out')
}

export const STOPPABLE = ':is(.app-prompt-input__send--stop, .send-control.is-stop):enabled'

/**
 * Without a button that can be pressed, nothing happens and nothing is thrown, as the answer may
 * have ended by itself.
 */
export const stopAnswer = (page: Page): Promise<void> =>
  page.$$eval(STOPPABLE, ([button]) => (button as HTMLElement | undefined)?.click())

export const SIGNED_OUT_DURING_UPLOAD = 'signed out during an upload'

/** What users may do while a message is on its way. */
export const doings: Record<string, (page: Page, place: SignInPlace) => Promise<unknown>> = {
  'another page': (page) => page.evaluate(() => void (location.hash = '#/events')),
  async 'many tasks and pages'(page) {
    // Of the eight turns, the third and the sixth go to another page and the rest click a task.
    // The tasks are looked up each time, since changing pages can replace their elements; with
    // none there, the turn only waits.
    for (let count = 0; count < 8; count++) {
      const tasks = await page.$$('.task')
      if (count % 3 === 2) await page.evaluate(() => void (location.hash = '#/skills'))
      else await pick(tasks)?.click()
      await wait(Math.random() * 150)
    }
  },
  async offline(page) {
    await page.setOfflineMode(true)
    // From a short gap to one long enough for requests to fail and be tried again.
    await wait(pick([500, 3_000, 10_000]))
    await page.setOfflineMode(false)
  },
  'a new task': (page) => useChat(() => page).newTask(),
  async 'signed out'(page, place) {
    await signOut(page)
    await enterApplication(page, place)
  },
  /** Its services hardly move, and do again as soon as they are signed out. */
  async [SIGNED_OUT_DURING_UPLOAD](page, place) {
    await signOut(page)
    await setWeather(place.services.origin, {})
    await enterApplication(page, place)
  },
  async 'another account'(page, place) {
    await signOut(page)
    // The other account comes in between and leaves again, so what it finds of the first one's
    // work would show here.
    await enterApplication(page, place, OTHER_USER)
    await signOut(page)
    await enterApplication(page, place)
  },
  async 'refused by the services'(page, place) {
    await setWeather(place.services.origin, { expireTokens: true })
    // Expired tokens are noticed only when something is asked, so a request is sent on purpose.
    // Its failure is expected and dropped; the sign that counts is the signed-out page.
    await page.evaluate(() => {
      window.AuthUtils!.zobrinRequest!('/token/v1/userinfo').catch(() => {})
    })
    await page.waitForSelector('.signed-out')
    // Cleared before signing in, or the new token could be refused as well.
    await setWeather(place.services.origin, {})
    await enterApplication(page, place)
  },
  stopped: stopAnswer,
  repeated: (page) =>
    page.$$eval('.message-actions button:first-child', (buttons) =>
      (buttons.at(-1) as HTMLElement | undefined)?.click(),
    ),
}
