import type { Page } from 'puppeteer-core'
import { signIn } from './signIn'
import type { SignInPlace } from './signIn'

/** Signs in as the dialog does: first the host, then the page's copy, then whoever listens. */
export async function enterApplication(
  page: Page,
  place: SignInPlace,
  phone?: string,
): Promise<void> {
  await page.waitForSelector('#sidebar', { visible: false })
  await signIn(page, place, phone)
  await page.evaluate(async () => {
    await window.__qfSyncAuthDataNow!()
    window.EventBus!.emit('auth:login')
  })
  // Whoever takes over from another account on a canvas gets the list of their own.
  await page.waitForSelector('.home, .new-canvas')
}
