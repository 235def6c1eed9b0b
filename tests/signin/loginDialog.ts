/*
 * Drives the sign-in dialog for the tests of this folder, through the page and the lines that the
 * services print. Callers open the dialog, type a phone number or address, ask for a code and
 * submit it.
 */
import type { Page } from 'puppeteer-core'
import type { Workplace } from '../support/launchProgram'

/** The sign-in dialog as a user works it, with the keyboard alone where that is quicker. */
export function createLoginDialog(page: Page, { said }: Workplace) {
  // Reads the alert once, as soon as there is one. Its text may still be that of an earlier
  // failure, so callers poll this.
  const errorText = () =>
    page
      .waitForSelector('#login-phone-form [role=alert]')
      .then((line) => line!.evaluate((element) => element.textContent))

  async function passCaptcha(): Promise<void> {
    await page.waitForSelector('>>> input[type=range]')
    for (let step = 0; step < 25; step++) await page.keyboard.press('ArrowRight')
  }

  /** The code that the services print, once it has been asked for. */
  async function sendCode(): Promise<string> {
    // Counted before the click, so that a line printed while the captcha is being solved still
    // counts as new.
    const before = said.length
    await page.click('#login-send-code-btn')
    await passCaptcha()
    await page.waitForFunction(
      () => (document.querySelector('#login-send-code-btn') as HTMLButtonElement).disabled,
    )
    while (said.length === before) await new Promise((resolve) => setTimeout(resolve, 20))
    // The code is the last word of the newest line: "code for you 123456" would give "123456".
    return said.at(-1)!.split(' ').at(-1)!
  }

  async function fillIn(selector: string, text: string): Promise<void> {
    // Three clicks select what the field holds, so a second code replaces the first instead of
    // joining it.
    await page.click(selector, { count: 3 })
    await page.keyboard.type(text)
  }

  return {
    errorText,
    passCaptcha,
    sendCode,
    fillIn,
    // Callers type right after this without clicking a field, so they count on the dialog taking
    // the focus.
    async open(): Promise<void> {
      await page.waitForSelector('.signed-out')
      await page.click('.signed-out button')
      await page.waitForSelector('#login-overlay', { visible: true })
    },
    async submit(code: string): Promise<void> {
      await fillIn('#login-code-input', code)
      await page.keyboard.press('Enter')
    },
  }
}
