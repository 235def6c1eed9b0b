import { beforeAll, expect, test } from 'vitest'
import { useChat } from '../support/chat'
import { enterApplication } from '../support/enterApplication'
import { useFilesPanel } from '../support/filesPanel'
import { launchProgram } from '../support/launchProgram'
import { useProgram } from '../support/useProgram'

const inUse = useProgram({ signedIn: false })
beforeAll(() => enterApplication(inUse.program.page, inUse.workplace))

const WIDE = { width: 1440, height: 900 }
const NARROW = { width: 1100, height: 700 }

const panel = useFilesPanel(() => inUse.program.page)

/** A new task, whose file the panel shows. */
async function writeBrief(): Promise<void> {
  const { page } = inUse.program
  await page.setViewport(WIDE)
  const chat = useChat(() => page)
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say('新建 brief.md 内容：第一行')
  await panel.shows('第一行')
}

test('the files of a turn open beside it, with their changes, and again after a restart', async () => {
  const { page } = inUse.program
  await writeBrief()
  await panel.tab('changes')
  await panel.shows(/brief\.md\s+\+1/)
  await panel.row('brief.md')
  await panel.shows(/新建文件\s+brief\.md\s+\+1/)

  await panel.click('.task-space [data-action=toggle-fullscreen]')
  await page.waitForSelector('.task-space--fullscreen')
  await page.keyboard.press('Escape')
  await page.waitForSelector('.task-space:not(.task-space--fullscreen)')

  await panel.tab('artifact')
  await panel.row('brief.md')
  await inUse.program.quit()
  inUse.program = await launchProgram(inUse.workplace)
  await inUse.program.page.setViewport(WIDE)
  const chat = useChat(() => inUse.program.page)
  await chat.openTask('brief.md')
  await panel.shows('第一行')
  await panel.tab('changes')
  await panel.row('brief.md')
  await panel.shows(/新建文件\s+brief\.md\s+\+1/)

  // Over its conversation nobody asked for them.
  await chat.newTask()
  await inUse.program.page.setViewport(NARROW)
  await chat.openTask('brief.md')
  await chat.shows(/第一行/)
  expect(await panel.isOpen()).toBe(false)
})

test('a file that is written again shows anew, and what was changed in it', async () => {
  const { page } = inUse.program
  await writeBrief()
  await useChat(() => page).say('新建 brief.md 内容：第二行')
  await panel.shows('第二行')
  await panel.tab('changes')
  await panel.row('brief.md')
  await panel.shows(/已修改\s+brief\.md\s+\+1\s+-1[^]*第一行[^]*第二行/)
  await useChat(() => page).say('新建 brief.md 内容：第三行')
  await panel.shows(/已修改[^]*第一行[^]*第三行/)
})

test('a file goes from the panel into the message', async () => {
  const { page } = inUse.program
  await writeBrief()
  await panel.tab('artifact')
  await page.locator('.task-space__item').click({ button: 'right' })
  await page.locator('.task-space__context-menu ::-p-text(添加到对话)').click()
  await page.waitForSelector('.app-prompt-input ::-p-text(brief.md)')
  await page.waitForSelector('.toast ::-p-text(已添加「brief.md」到对话)')
})

test('only a click on the dimming closes the panel', async () => {
  const { page } = inUse.program
  const clickBeside = () => page.mouse.click(400, 300)
  await writeBrief()
  await page.evaluate(() => {
    for (const bare of document.querySelectorAll<HTMLElement>('.conversation, .sidebar'))
      bare.click()
  })
  expect(await panel.isOpen()).toBe(true)
  await page.setViewport(NARROW)
  await page.waitForFunction((width) => innerWidth === width, {}, NARROW.width)
  const dimmings = await page.$$eval('.sidebar, .conversation', (covered) =>
    covered.map((element) => getComputedStyle(element, '::after').content),
  )
  expect(dimmings).toEqual(['""', '""'])
  await clickBeside()
  expect(await panel.isOpen()).toBe(false)
})

test('in a narrow window Escape leads back to the conversation, step by step', async () => {
  const { page } = inUse.program
  const escape = () => page.keyboard.press('Escape')
  await writeBrief()
  await page.setViewport(NARROW)
  await panel.click('.task-space [data-action=toggle-fullscreen]')
  await panel.tab('artifact')
  await page.locator('.task-space__item').click({ button: 'right' })
  await page.waitForSelector('.task-space__context-menu')
  await escape()
  expect(await page.$('.task-space__context-menu')).toBeNull()
  expect(await page.$('.task-space--fullscreen')).not.toBeNull()
  await escape()
  expect(await page.$('.task-space:not(.task-space--fullscreen)')).not.toBeNull()

  const search = '#sidebar-topbar-actions [aria-label=搜索任务]'
  await page.focus(search)
  await page.keyboard.press('Enter')
  await page.waitForSelector('[role=dialog] input:focus')
  await escape()
  await page.waitForSelector(`${search}:focus`)
  expect(await panel.isOpen()).toBe(true)
  await escape()
  expect(await panel.isOpen()).toBe(false)

  await page.locator('.artifact-slot-panel button').click()
  await panel.tab('changes')
  await escape()
  await page.waitForSelector('.artifact-slot-panel button:focus')
  expect(await panel.isOpen()).toBe(false)
})

test('keys alone open the panel and a file in it, and put both away', async () => {
  const { page } = inUse.program
  const press = async (place: string, next: string) => {
    await page.focus(place)
    await page.keyboard.press('Enter')
    await page.waitForSelector(`${next}:focus`)
  }
  await writeBrief()
  await press('.task-space__pill-close', '.task-space__tab')
  await press('.task-space__item', '.task-space__pill-open')
  await press('.task-space [data-action=close]', '.app-prompt-input__textarea')
  await press('#btn-toggle-task-space', '.task-space__tab')
})

test('the button opens the panel at once, also while files are being written', async () => {
  const { page } = inUse.program
  await page.setViewport(WIDE)
  await useChat(() => page).newTask()
  await useChat(() => page).say('/play slow:20000')
  await page.locator('#btn-toggle-task-space').click()
  expect(await panel.isOpen()).toBe(true)
})
