import type { Frame, Page } from 'puppeteer-core'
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
    /** As a link in the conversation does, also for files that no turn has made. */
    follow: (file: string) =>
      page().evaluate((name) => {
        const detail = { path: name, kind: 'artifact' }
        const event = new CustomEvent('chat:open-artifact', { detail, bubbles: true })
        document.querySelector('.page--chat--with-space > *')!.dispatchEvent(event)
      }, file),
    /** Writes a file of the task that the panel shows, as another program would. */
    write: (file: string, content: string) =>
      page().evaluate(
        (name, text) => {
          const host = document.querySelector('.page--chat--with-space')!
          const taskId = window.TaskSpacePanel!.getMountedTaskId(host)!
          return window.api.sandbox.writeFile(name, text, taskId)
        },
        file,
        content,
      ),
    /** The web page that shows, once its scripts have run: a press that comes earlier does nothing. */
    async webPage(): Promise<Frame> {
      const handle = await page().waitForSelector('.task-space__preview iframe')
      const frame = (await handle!.contentFrame())!
      await frame.waitForFunction(
        () => document.readyState === 'complete' && document.body.childElementCount > 0,
      )
      return frame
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
