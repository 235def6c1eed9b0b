/*
 * Drives the events page in a running program: the first load fails, a retry fills the list, and a
 * click leads to the page of an event.
 */
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

const { inUse } = useChatProgram()

test('events are listed, lead to their pages, and can be asked for again', async () => {
  const { page } = inUse.program
  const { faults, origin } = inUse.workplace.services
  const path = '/zobrin/quenloft/v1/crv-activity'
  // Limited to one time, so the retry button is what brings the list.
  faults.set({ status: { path, status: 503, times: 1 } })
  await page.evaluate(() => {
    // Keeps the address in `window.name` and opens nothing, so the test can read it and fetch the
    // page itself.
    window.open = (address) => void (window.name = String(address)) as unknown as null
    location.hash = '#/events'
  })
  await page.locator('[role=alert] ::-p-text(活动列表加载失败)').wait()
  await page.locator('[role=alert] button').click()
  await page.locator('.event ::-p-text(字体散步)').click()
  const opened = await page.evaluate(() => window.name)
  expect(opened).toContain(`${origin}/events/7`)
  expect(await (await fetch(opened)).text()).toContain('<h1>字体散步</h1>')
  expect(await page.$$('.event-banners__banner')).toHaveLength(3)
})
