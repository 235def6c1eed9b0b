/*
 * Loads scripts that the page does not start with, one after another, and calls them through their
 * globals to see that they run beside the ones already there. Expressions are passed as strings,
 * so they are evaluated in the global scope of the page.
 */
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'
import { loadClassicScript } from './loadClassicScript'

const { inUse } = useChatProgram()

test('scripts that the start leaves out work beside those that it loads', async () => {
  const { page } = inUse.program
  for (const name of ['learningBridge', 'eventApi', 'perfDebug', 'authGuard'])
    await loadClassicScript(page, name)
  // A constant of one script, as the others see it.
  expect(await page.evaluate('HostAction.RESET_UI + BRIDGE_SOURCE_GUEST')).toBe(
    'QF_RESET_UIlumbrook-course',
  )
  // With four events to a page, page 2 begins at the fifth of the ten.
  const [{ banners }, { total, items }] = (await page.evaluate(
    'Promise.all([EventApi.getEventBanner(), EventApi.getEventList({ page: 2, page_size: 4 })])',
  )) as any[]
  expect([banners.length, total, items[0].title]).toEqual([3, 10, '可用性测试马拉松'])
  expect(await page.evaluate('PerfDebug.measure("sum", {}, () => 1 + 1)')).toBe(2)

  await loadClassicScript(page, 'pelloryConnector')
  expect(await page.evaluate('PelloryConnector.getStatus()')).toMatchObject({ connected: false })
  // Without an authorisation, enabling gives false and a notice rather than an exception.
  expect(await page.evaluate('PelloryConnector.setEnabled(true)')).toBe(false)
  await page.locator('#toast-container ::-p-text(操作失败：尚未完成Pellory授权)').wait()

  await page.evaluate('AuthGuard.goToSettings()')
  await page.waitForFunction('location.hash.startsWith("#/settings")')
})
