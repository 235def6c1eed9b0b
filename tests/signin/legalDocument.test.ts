/*
 * Opens a legal document from the agreement prompt and closes it with the keyboard, while the
 * prompt below stays unanswered.
 */
import { expect, test } from 'vitest'
import { createLoginDialog } from './loginDialog'
import { useProgram } from '../support/useProgram'

const own = useProgram({ signedIn: false })

test('a document is read above the agreement prompt, which waits for its answer', async () => {
  const { page } = own.program
  const dialog = createLoginDialog(page, own.workplace)
  await dialog.open()
  await page.keyboard.type('13800000001')
  await dialog.submit('123456')
  await (await page.waitForSelector('.login-agreement button ::-p-text(用户协议)'))!.click()
  await page.waitForSelector('.legal h1')
  // None of these keys may answer the prompt underneath, because the click on its primary button
  // still needs it open.
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await page.waitForFunction(() => !document.querySelector('.legal h1'))
  await page.click('.login-agreement .ui-button--primary')
  // The code is wrong on purpose: its refusal proves that the submission went on once the prompt
  // was answered.
  await expect.poll(dialog.errorText).toMatch(/^验证码错误或已过期/)
})
