/*
 * Has the agent play a hostile answer and looks for its traces in the page, first as it arrives
 * and again after a reload. Messages about refused actions are gathered from before the sign-in
 * on, so none is missed, and there must be none.
 */
import { expect, test } from 'vitest'
import { useChat } from '../support/chat'
import { enterApplication } from '../support/enterApplication'
import { useProgram } from '../support/useProgram'

const inUse = useProgram({ signedIn: false })

const MARKUP = 'script, iframe, object, embed, form, style, link, base, meta'

test('a hostile answer does nothing, neither while it arrives nor when it comes back', async () => {
  const { page } = inUse.program
  const refusals: string[] = []
  page.on('console', (message) => {
    if (/violates|refused to|unsafe attempt/i.test(message.text())) refusals.push(message.text())
  })
  const findHarm = async () => {
    await page.waitForSelector('.message-group abbr')
    await page.waitForNetworkIdle()
    return page.evaluate(
      (markup) => ({
        ran: 'hostile' in window,
        markup: document.querySelectorAll(`.message-group :is(${markup})`).length,
        isSidebarReachable: document.elementFromPoint(20, 200)!.closest('#sidebar') !== null,
      }),
      MARKUP,
    )
  }
  const harmless = { ran: false, markup: 0, isSidebarReachable: true }

  await enterApplication(page, inUse.workplace)
  await useChat(() => page).say('/play hostile')
  await page.waitForSelector('.message-actions')
  expect(await findHarm()).toEqual(harmless)
  await page.reload()
  expect(await findHarm()).toEqual(harmless)
  expect(refusals).toEqual([])
})
