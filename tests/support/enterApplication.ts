import type { Page } from 'puppeteer-core'
import type { Workplace } from './launchProgram'
import { signIn } from './signIn'

/** Signs in as the dialog does: first the host, then the page's copy, then whoever listens. */
export async function enterApplication(
  page: Page,
  place: Workplace,
  phone?: string,
): Promise<void> {
  await page.waitForSelector('#sidebar', { visible: false })
  await signIn(page, place, phone)
  await page.evaluate(async () => {
    await window.__qfSyncAuthDataNow!()
    window.EventBus!.emit('auth:login')
  })
  await page.waitForSelector('.home')
}
