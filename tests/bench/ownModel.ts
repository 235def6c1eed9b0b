/*
 * Measures the delay between a model service's answer and its text appearing on the page, over 20
 * turns with a model the user has added. For each turn the service gets a reply of its own, the
 * page starts watching for that text, and only then is the question sent. The page reports a time
 * since 1970, so it can be set against the time noted by the service in another process.
 */
import type { Page } from 'puppeteer-core'
import { bringModels } from '../support/bringModels'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { startModelService } from '../support/modelService'
import { median, quantile, row } from './statistics'

const TURNS = 20
const AREA = '.app-prompt-input__textarea'

/** When a text is painted, in ms since 1970. */
const paintedAt = (page: Page, text: string) =>
  page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const isThere = () => document.querySelector('main')!.textContent.includes(wanted)
        const observer = new MutationObserver(() => {
          if (!isThere()) return
          observer.disconnect()
          // performance.now counts from the start of the page; adding timeOrigin turns it into a
          // time since 1970.
          requestAnimationFrame(() => resolve(performance.timeOrigin + performance.now()))
        })
        observer.observe(document.body, { childList: true, subtree: true, characterData: true })
      }),
    text,
  )

/** What the program adds to the answers of a model that the user has brought along. */
export async function benchOwnModel(): Promise<void> {
  const workplace = await createWorkplace()
  const service = await startModelService()
  const { page, kill } = await launchProgram(workplace, { takesLocalModels: true })
  await enterApplication(page, workplace)
  await bringModels(page, service)
  await page.locator('[aria-label^="选择模型"]').click()
  await page.locator('[role^=menuitem] ::-p-text(Small)').click()

  const delays: number[] = []
  for (let turn = 0; turn < TURNS; turn++) {
    // The number sets this reply apart from those of earlier turns, which would otherwise match at
    // once.
    const text = `Answer-${turn}.`
    service.replies = [{ text }]
    await page.type(AREA, 'Hello')
    await page.waitForSelector('.app-prompt-input__send:enabled:not([class*="--stop"])')
    // It is not awaited here, as the text can appear only after Enter is pressed.
    const painted = paintedAt(page, text)
    await page.keyboard.press('Enter')
    // The paint is awaited before asked is read, so its last entry is the request of this turn.
    delays.push((await painted) - service.asked.at(-1)!.answeredAt!)
  }
  await kill()
  service.close()
  await workplace.dispose()
  // With 20 delays the 99 % quantile lies at or close to the longest one.
  const times = [median(delays), quantile(delays, 0.99)].map((delay) => `${delay.toFixed(0)} ms`)
  row('First byte of a model to first letter shown', times.join(', '), '')
}
