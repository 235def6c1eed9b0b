import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import type { Program, Workplace } from '../support/launchProgram'
import { createLoginDialog } from './loginDialog'

let place: Workplace
let program: Program
let dialog: ReturnType<typeof createLoginDialog>

beforeAll(async () => {
  place = await createWorkplace()
  program = await launchProgram(place)
  await program.page.evaluate(() => {
    localStorage.setItem('qf_settings', JSON.stringify({ language: 'en-US' }))
    location.reload()
  })
  await program.page.waitForNavigation()
  dialog = createLoginDialog(program.page, place)
  await dialog.open()
  await program.page.keyboard.type('13800000001')
  await program.page.click('#login-privacy-checkbox')
})

afterAll(async () => {
  await program?.quit()
  await place?.dispose()
})

afterEach(() => place.services.faults.reset())

test('a refused captcha is told, and the next one sends a code', async () => {
  place.services.faults.set({ captchaFails: true })
  await program.page.click('#login-send-code-btn')
  await dialog.passCaptcha()
  expect(await dialog.errorText()).toBe('Captcha verification failed')
  place.services.faults.reset()
  await dialog.sendCode()
})

test('whoever is offline is told so', async () => {
  await program.page.setOfflineMode(true)
  await dialog.submit('123456')
  expect(await dialog.errorText()).toMatch(/^You are offline/)
  await program.page.setOfflineMode(false)
})

test('a wrong code is refused in the words of the service', async () => {
  await dialog.submit('000000')
  await expect.poll(dialog.errorText).toBe('验证码错误或已过期')
})

test('a service that does not answer in time is told, and then the right code signs in', async () => {
  const code = place.said.at(-1)!.split(' ').at(-1)!
  place.services.faults.set({ delayMs: 25_000 })
  await dialog.submit(code)
  await expect.poll(dialog.errorText, { timeout: 20_000 }).toMatch(/^The request timed out/)
  place.services.faults.reset()
  await dialog.submit(code)
  await program.page.waitForSelector('.home')
}, 40_000)
