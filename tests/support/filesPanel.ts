import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import { readPreview } from './readPreview'

/** What a user sees and does in the panel of a task's files. */
export function useFilesPanel(page: () => Page) {
  const click = (selector: string) => page().locator(selector).click()
  const tab = (name: 'artifact' | 'changes') => click(`.task-space [data-tab=${name}]`)
  const row = (name: string) =>
    click(`.task-space__pane:not([hidden]) .task-space__item[title="${name}"]`)
  return {
    click,
    tab,
    /** In the list that is in front. */
    row,
    async open(name: string): Promise<void> {
      await tab('artifact')
      await row(name)
    },
    isOpen: async () => (await page().$('.task-space')) !== null,
    shows: (text: string | RegExp) =>
      expect
        .poll(() => page().$eval('.task-space__body', (body) => (body as HTMLElement).innerText))
        .toMatch(text),
    /** Also what stands in a root of its own, as documents do. */
    previews: (text: string) => expect.poll(() => readPreview(page())).toContain(text),
  }
}
