/*
 * Measures how soon the files panel shows its first content, and the longest page task meanwhile,
 * for a folder of 10,000 files and for each large sample file. A prompt starts a task, whose
 * folder on disk then gets the files written straight into it. The time to first content is taken
 * inside the page, while pageTasks watches the whole step, scrolling included. Order matters: the
 * panel is closed before the many files are written, and refreshed once the large ones are in
 * place.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { enterApplication } from '../support/enterApplication'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import { makeLargeFiles } from './largeFiles'
import type { LargeFile } from './largeFiles'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

const FILES = 10_000
const INPUT = '.app-prompt-input__textarea'

/** A task on this machine, and the folder of its files. */
export async function startTask(page: Page, userData: string): Promise<string> {
  await page.waitForSelector(`${INPUT}[contenteditable=true]`)
  await page.type(INPUT, '新建 data.txt 内容：x')
  await page.waitForSelector('.app-prompt-input__send:enabled')
  await page.keyboard.press('Enter')
  await page.waitForSelector('.task-space__text-piece')
  const tasks = path.join(userData, 'tasks')
  // The first entry is the new task's folder as long as the user data holds no other task.
  return path.join(tasks, readdirSync(tasks)[0]!)
}

/** Resolves once the panel has drawn nothing for a while. */
const rest = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // This names observer ahead of its declaration, which works because a timer's callback
        // cannot run before the code around it has finished.
        const end = () => (observer.disconnect(), resolve())
        // The wait starts at once, so a panel that does not change at all still resolves after 500
        // ms. Each change below it starts the 500 ms anew.
        let timer = setTimeout(end, 500)
        const observer = new MutationObserver(() => {
          clearTimeout(timer)
          timer = setTimeout(end, 500)
        })
        const panel = document.querySelector('.task-space')!
        observer.observe(panel, { subtree: true, childList: true, attributes: true })
      }),
  )

/** First as with a wheel, then as with the scroll bar. */
const scroll = (page: Page) =>
  page.evaluate(async () => {
    // The scroller is found by how it behaves, not by a class: its content is more than a pixel
    // taller than its box, and its style lets it scroll. The first such element in document order
    // is taken.
    const scroller = [...document.querySelectorAll('.task-space__preview *')].find(
      (element) =>
        element.scrollHeight > element.clientHeight + 1 &&
        /auto|scroll/.test(getComputedStyle(element).overflowY),
    )!
    for (let step = 0; step < 60; step++) {
      // Thirty steps of 150 px come first, then thirty of a thirtieth of the whole height. With a
      // height of 300,000 px these are 10,000 px each, enough to reach the end.
      scroller.scrollTop += step < 30 ? 150 : scroller.scrollHeight / 30
      await new Promise(requestAnimationFrame)
    }
  })

/** Opens a file as a click on its card does, and reads on. Answers how long its first content took. */
export async function openFile(page: Page, { name, shows, kind }: LargeFile): Promise<number> {
  const first = await page.evaluate(
    async (file, content, tab) => {
      const started = performance.now()
      const detail = { path: file, kind: tab }
      document
        .querySelector('.chat-page')!
        .dispatchEvent(new CustomEvent('chat:open-artifact', { detail }))
      // The page is looked at once a frame, so the time found is exact to about one frame.
      while (!document.querySelector(content)) await new Promise(requestAnimationFrame)
      return performance.now() - started
    },
    name,
    shows,
    kind,
  )
  // The first rest lets the content settle before a scroller is looked for. The second keeps the
  // drawing that scrolling sets off within the measured step.
  await rest(page)
  await scroll(page)
  await rest(page)
  return first
}

/** Opens the panel, and waits for the answer to the question that it asked first. */
const openPanel = (page: Page, task: string): Promise<number> =>
  page.evaluate(async (sessionKey) => {
    const started = performance.now()
    document.querySelector<HTMLElement>('#btn-toggle-task-space')!.click()
    while (!document.querySelector('.task-space__item')) await new Promise(requestAnimationFrame)
    const first = performance.now() - started
    // The time to first content is fixed by now, so this request and the pause after it do not add
    // to it. Tasks that run meanwhile still count towards the longest.
    await window.api.sandbox.listSandboxFiles({ dirPath: '/workspace', sessionKey })
    await new Promise((resolve) => setTimeout(resolve, 500))
    return first
  }, task)

/** Large files, and many, open beside the conversation without holding it up. */
export async function benchFilesPanel(): Promise<void> {
  const workplace = await createWorkplace()
  const { page, userData, kill } = await launchProgram(workplace, { networkEnabled: false })
  await page.setViewport({ width: 1440, height: 900 })
  await enterApplication(page, workplace)
  const folder = await startTask(page, userData)

  async function measure(title: string, open: () => Promise<number>): Promise<void> {
    let first = 0
    // The callback hands its time out through first, as only the longest task is read from the
    // result of pageTasks.
    const { longest } = await pageTasks(page, async () => (first = await open()))
    const value = `${first.toFixed(0)} ms, longest task ${longest.toFixed(0)} ms`
    row(`${title}, first content`, value, 'no task over 50 ms')
  }

  await page.evaluate(() => window.TaskSpacePanel!.close(document.querySelector('.chat-page')!))
  mkdirSync(path.join(folder, 'many'))
  for (let file = 0; file < FILES; file++) writeFileSync(path.join(folder, `many/${file}.md`), '')
  // The folder's own name serves as the session key.
  await measure('A workspace of 10,000 files', () => openPanel(page, path.basename(folder)))

  const files = await makeLargeFiles()
  for (const { name, content } of files) writeFileSync(path.join(folder, name), content)
  await page.evaluate(() => window.TaskSpacePanel!.refresh(document.querySelector('.chat-page')!))
  await rest(page)
  for (const file of files) await measure(file.title, () => openFile(page, file))
  await kill()
  await workplace.dispose()
}
