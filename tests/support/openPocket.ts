import type { Page } from 'puppeteer-core'

const CODE = '.pocket-panel img[alt]:not([alt=""])'

/** In place of a phone that has scanned the code on screen. */
export async function scanCode(page: Page, said: string[], collection: string): Promise<void> {
  await page.waitForSelector(CODE)
  const address = said
    .findLast((line) => line.includes('/scan/'))!
    .split(' ')
    .at(-1)!
  await fetch(address, { method: 'POST', body: new URLSearchParams({ collection }) })
}

export const openPocket = (page: Page): Promise<void> =>
  page.locator('.pocket-button[aria-expanded=false]').click()
