/*
 * Takes users through whole sign-ins by phone and by e-mail, in two languages, and checks what
 * happens when identities are many, user data comes late or tokens expire. One program serves all
 * the tests. Those that need the dialog first wipe the stored sign-in and reload, and set their
 * faults only afterwards, so that the way to the dialog is undisturbed.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Page } from 'puppeteer-core'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import type { Program, Workplace } from '../support/launchProgram'
import { createLoginDialog } from './loginDialog'

let place: Workplace
let program: Program
let page: Page
let dialog: ReturnType<typeof createLoginDialog>

beforeAll(async () => {
  place = await createWorkplace()
  // The captcha's script fails when the page loads it ahead, so every sign-in here needs the retry.
  place.services.faults.set({ status: { path: '/captcha/captcha.js', status: 500, times: 1 } })
  program = await launchProgram(place)
  page = program.page
  dialog = createLoginDialog(page, place)
})

afterAll(async () => {
  // When the setup fails halfway, either of these may be undefined, and whatever did start still
  // has to be cleaned up.
  await program?.quit()
  await place?.dispose()
})

/**
 * Turns the running program into one that nobody has signed in to. The stored sign-in and the
 * local storage go first, then the language is written, and the reload makes the page start from
 * that state. The function runs inside the page, where it can't see this scope, so the language is
 * passed in.
 */
async function startSignedOut(language: string): Promise<void> {
  await page.waitForSelector('#sidebar')
  await page.evaluate(async (chosen) => {
    await window.api.authStoreRemove('qf_authData')
    localStorage.clear()
    localStorage.setItem('qf_settings', JSON.stringify({ language: chosen }))
    location.hash = '#/login'
    location.reload()
  }, language)
  await page.waitForNavigation()
  await dialog.open()
}

beforeEach(() => place.services.faults.reset())

const LANGUAGES = [
  { language: 'zh-CN', title: '登录即可立即体验', agree: '同意并登录' },
  { language: 'en-US', title: 'Sign in to start learning', agree: 'Agree and sign in' },
]

test.each(LANGUAGES)(
  'a phone number signs in, in $language',
  async ({ language, title, agree }) => {
    await startSignedOut(language)
    expect(await page.$eval('#login-title', (element) => element.textContent)).toBe(title)
    // The country prefix and the blanks are part of the test, as is the blank put before the code
    // below: both must be accepted as a user might paste them.
    await page.keyboard.type('+86 138 0000 0001')
    await dialog.submit(` ${await dialog.sendCode()}`)
    // The agreement was not ticked, so the prompt has to come up between the code and the home
    // page.
    const button = await page.waitForSelector('.login-agreement .ui-button--primary')
    expect(await button!.evaluate((element) => element.textContent.trim())).toBe(agree)
    await button!.click()
    await page.waitForSelector('.home')
  },
)

test.each(LANGUAGES)(
  'an e-mail address with two identities signs in, in $language',
  async (own) => {
    await startSignedOut(own.language)
    place.services.faults.set({ severalIdentities: true })
    await page.click('#login-tab-email')
    await page.keyboard.type('lin@example.com')
    const code = await dialog.sendCode()
    await page.click('#login-privacy-checkbox')
    await dialog.submit(code)
    await page.waitForSelector('.roles')
    const schools = await page.$$eval('.roles small', (all) => all.map((one) => one.textContent))
    // Both identities belong to the same school, so the name must be listed twice and not merged
    // into one entry.
    expect(schools).toEqual(['示范设计学院', '示范设计学院'])
    // No identity is clicked: the key alone has to take one.
    await page.keyboard.press('Enter')
    await page.waitForSelector('.home')
  },
)

test('a second user waits until it is known who they are, and never gets the first one’s data', async () => {
  await startSignedOut('zh-CN')
  await enterApplication(page, place, '13800000005')
  const scope = () => page.evaluate(() => window.UserStorage!.currentScopeId())
  // Kept before the sign-out, to be compared with the scope of the second user at the end.
  const first = await scope()
  await startSignedOut('zh-CN')
  // The user data is refused twice with 503 and answered after that. This leaves time for the
  // waiting message to show, and the home page may only follow once the answer is there.
  place.services.faults.set({
    severalIdentities: true,
    unaskedIdentity: true,
    status: { path: '/zobrin/token/v1/userinfo', status: 503, times: 2 },
  })
  await page.keyboard.type('13800000006')
  const code = await dialog.sendCode()
  await page.click('#login-privacy-checkbox')
  await dialog.submit(code)
  await page.waitForSelector(
    '#login-phone-form [role=status] ::-p-text(正在等待服务返回你的账号信息)',
  )
  await page.waitForSelector('.home')
  const user = await page.evaluate(() => window.api.authStoreGet('qf_userInfo'))
  // The storage must belong to the second user by the time the home page shows, so both the match
  // and the difference from the first scope are checked.
  expect(await scope()).toBe((user as { user_id: string }).user_id)
  expect(await scope()).not.toBe(first)
})

test('an expired sign-in leads to the sign-in page once', async () => {
  await enterApplication(page, place)
  // The handle keeps the list inside the page, where the listener goes on adding to it after this
  // call has returned. A reload would lose it.
  const visits = await page.evaluateHandle(() => {
    const seen = [location.hash]
    // Replacing a route fires no `hashchange`, and the types don't know this newer object yet.
    const { navigation } = window as unknown as { navigation: EventTarget }
    navigation.addEventListener('currententrychange', () => {
      // Several entries may carry the same hash, and only a change of it counts as a visit.
      if (location.hash !== seen.at(-1)) seen.push(location.hash)
    })
    return seen
  })
  place.services.faults.set({ expireTokens: true })
  // Three requests meet the expired tokens together, and yet the list may show a single move to
  // the sign-in page. Their rejections are expected, so they are settled rather than thrown.
  await page.evaluate(() =>
    Promise.allSettled([1, 2, 3].map(() => window.AuthUtils!.zobrinRequest!('/token/v1/userinfo'))),
  )
  await page.waitForSelector('.signed-out')
  expect(await visits.jsonValue()).toEqual(['#/', '#/login'])
})
