/*
 * Opens the task type menu and picks the entry that contains the given label.
 */
import type { Page } from 'puppeteer-core'

/** On the home page. */
export async function chooseTaskType(page: Page, name: '本地任务' | '云端任务'): Promise<void> {
  await page.locator('.choice[aria-label^="选择任务类型"]').click()
  await page.locator(`.choice__menu ::-p-text(${name})`).click()
}
