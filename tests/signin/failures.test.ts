/*
 * Checks what the sign-in dialog tells the user when the captcha, the network, the code or the
 * service fails. The tests share one program and one open dialog, with the phone number typed and
 * the agreement ticked beforehand, so they run in order. The last one signs in and thereby leaves
 * the dialog.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import { getCode } from '../support/signIn'
import { useProgram } from '../support/useProgram'
import { createLoginDialog } from './loginDialog'

const own = useProgram({ signedIn: false })
let dialog: ReturnType<typeof createLoginDialog>

beforeAll(async () => {
  await own.program.page.evaluate(() => {
    localStorage.setItem('qf_settings', JSON.stringify({ language: 'en-US' }))
    location.reload()
  })
  await own.program.page.waitForNavigation()
  dialog = createLoginDialog(own.program.page, own.workplace)
  await dialog.open()
  await own.program.page.keyboard.type('13800000001')
  // With the box ticked, submitting a code goes straight to the service instead of stopping at the
  // agreement prompt.
  await own.program.page.click('#login-privacy-checkbox')
})

afterEach(() => own.workplace.services.faults.reset())

test('a refused captcha is told, and the next one sends a code', async () => {
  own.workplace.services.faults.set({ captchaFails: true })
  await own.program.page.click('#login-send-code-btn')
  await dialog.passCaptcha()
  await expect.poll(dialog.errorText).toBe('Captcha verification failed')
  // The second try belongs to the same test, so it can't wait for the reset that follows each
  // test.
  own.workplace.services.faults.reset()
  await dialog.sendCode()
})

test('whoever is offline is told so', async () => {
  await own.program.page.setOfflineMode(true)
  await dialog.submit('123456')
  await expect.poll(dialog.errorText).toMatch(/^You are offline/)
  await own.program.page.setOfflineMode(false)
})

test('a wrong code is refused in the words of the service', async () => {
  await dialog.submit('000000')
  await expect.poll(dialog.errorText).toMatch(/^验证码错误或已过期.*expired/)
})

test('a service that does not answer in time is told, and then the right code signs in', async () => {
  // The code is fetched before the delay is set, or asking for it would be held up as well.
  const code = await getCode(own.program.page, own.workplace)
  own.workplace.services.faults.set({ delayMs: 25_000 })
  await dialog.submit(code)
  await expect.poll(dialog.errorText).toMatch(/^The request timed out/)
  own.workplace.services.faults.reset()
  // The same code is sent again, so the attempt that timed out must not have used it up.
  await dialog.submit(code)
  await own.program.page.waitForSelector('.home')
})
