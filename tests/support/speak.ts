import type { Page } from 'puppeteer-core'

/** Has the program speak another language from here on, on its first page. */
export async function speak(page: Page, language: 'zh-CN' | 'en-US'): Promise<void> {
  await page.evaluate((wanted) => {
    localStorage.setItem('qf_settings', JSON.stringify({ language: wanted }))
    location.hash = '/'
    location.reload()
  }, language)
  await page.waitForSelector(`html[lang=${language}] .home`)
}
