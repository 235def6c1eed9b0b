/*
 * Cuts the stream of an answer and refuses one attempt to connect again, then checks that the
 * answer ends up whole, before and after a reload.
 */
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat } = useChatProgram()

test('an answer whose connection went is whole once that is back, with what was asked meanwhile', async () => {
  const { program, workplace } = inUse
  const { page } = program
  await chat.chooseCloud()
  await chat.say('/play text:1x5')
  await chat.shows(/0 ·/)
  workplace.services.faults.set({ cutStreamAfter: 5, streamStatus: { status: 503, times: 1 } })
  await chat.say('/play slow:1500 question text:1x7')
  await chat.shows(/0 ·/, /\.\n.*连接已断开/)
  await page.locator('.conversation__question ::-p-text(简约)').click()
  // The s flag lets .* run across line breaks, so the parts may stand on different lines.
  const whole = /\.{15,}.*收到：简约\s*0 ·/s
  await chat.shows(/0 ·/, whole)
  await page.reload()
  await chat.shows(/0 ·/, whole)
  expect((await chat.turns()).join()).not.toContain('连接已断开')
})
