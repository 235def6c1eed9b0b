import {
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { useFilesPanel } from '../support/filesPanel'
import { useChatProgram } from '../support/useChatProgram'

const WIDE = { width: 1440, height: 900 }
const folder = mkdtempSync(path.join(os.tmpdir(), 'saved-'))
const saved = path.join(folder, '我的 海报.svg')
// In place of the system's dialog, which a user would answer.
writeFileSync(path.join(folder, 'zenity'), `#!/bin/sh\necho '${saved}'\n`, { mode: 0o755 })

const { inUse, chat, start } = useChatProgram({
  env: { PATH: `${folder}${path.delimiter}${process.env.PATH}` },
})
const panel = useFilesPanel(() => inUse.program.page)

/** Another program writes a file, and the user comes back to the window. */
async function writeElsewhere(name: string, content: string): Promise<void> {
  await panel.write(name, content)
  await inUse.program.page.evaluate(() => void window.dispatchEvent(new Event('focus')))
}

beforeAll(() => inUse.program.page.setViewport(WIDE))

test.each(['cloud', 'local'])(
  'a file of a %s task is followed, and can be saved',
  async (place) => {
    const { page } = inUse.program
    await chat.newTask()
    if (place === 'cloud') await chat.chooseCloud()
    await chat.say('/play artifact')
    const width = () =>
      page.$eval('.task-space__preview-image', (image) => (image as HTMLImageElement).naturalWidth)
    await page.waitForSelector('.task-space__preview-image:not([hidden])')
    await writeElsewhere(
      'practice/poster.svg',
      '<svg xmlns="http://www.w3.org/2000/svg" width="77" height="10"></svg>',
    )
    await expect.poll(width).toBe(77)

    await panel.tab('artifact')
    await page.locator('.task-space__item').click({ button: 'right' })
    await page.locator('.task-space__context-menu ::-p-text(下载文件)').click()
    await expect
      .poll(() => existsSync(saved) && readFileSync(saved, 'utf8'))
      .toContain('width="77"')
    await page.waitForSelector('.toast ::-p-text(poster.svg 下载成功)')
    rmSync(saved)
  },
)

test('a text shows its pictures as they are now', async () => {
  const { page } = inUse.program
  const draw = (width: number) =>
    writeElsewhere(
      'a.svg',
      `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="9"></svg>`,
    )
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say('新建 a.md 内容：![](a.svg)')
  await page.waitForSelector('.task-space__preview .markdown img')
  for (const width of [20, 30]) {
    await draw(width)
    const shown = async () => {
      await panel.follow('a.md')
      const picture = await page.waitForSelector('.task-space__preview .markdown img')
      return picture!.evaluate((image) => (image as HTMLImageElement).naturalWidth)
    }
    await expect.poll(shown, { interval: 500 }).toBe(width)
  }
})

test.each(['cloud', 'local'])('a page of a %s task follows what it loads', async (place) => {
  const { page } = inUse.program
  await chat.newTask()
  if (place === 'cloud') await chat.chooseCloud()
  await chat.say('新建 notes.txt 内容：甲')
  await panel.previews('甲')
  await panel.write('colours.css', 'h1 { color: rgb(1, 0, 0) }')
  await panel.write('style.css', '@import "colours.css";')
  await panel.write('page.html', '<link rel="stylesheet" href="style.css"><h1>Page</h1>')
  await panel.follow('page.html')
  const colour = async () => {
    const frame = await (await page.waitForSelector('.task-space iframe'))!.contentFrame()
    return frame.$eval('h1', (title) => getComputedStyle(title).color).catch(() => '')
  }
  await expect.poll(colour).toBe('rgb(1, 0, 0)')
  await writeElsewhere('colours.css', 'h1 { color: rgb(2, 0, 0) }')
  await expect.poll(colour).toBe('rgb(2, 0, 0)')
})

test('a file of this machine that is too large to be shown says so', async () => {
  await chat.newTask()
  await chat.say('新建 small.txt 内容：甲')
  await panel.previews('甲')
  const { home } = inUse.workplace
  const files = readdirSync(home, { recursive: true, encoding: 'utf8' })
  const workspace = path.join(home, path.dirname(files.find((file) => file.endsWith('small.txt'))!))
  for (const name of ['poster.png', 'film.mp4', 'book.pdf', 'table.csv']) {
    writeFileSync(path.join(workspace, name), '')
    truncateSync(path.join(workspace, name), 33 * 1024 * 1024)
    await panel.follow(name)
    await panel.previews('该文件过大')
  }
})

test('each task comes back with the file that was open in it', async () => {
  const { page } = inUse.program
  await chat.newTask()
  await chat.say('新建 first.txt 内容：甲')
  await panel.previews('甲')
  await chat.newTask()
  expect(await panel.isOpen()).toBe(false)
  await chat.say('新建 second.txt 内容：乙')
  await panel.previews('乙')
  await chat.openTask('first.txt')
  await panel.previews('甲')
  await chat.openTask('second.txt')
  await panel.previews('乙')
  await panel.click('.task-space [data-action=close]')
  await chat.openTask('first.txt')
  await panel.previews('甲')
  await chat.openTask('second.txt')
  await page.waitForSelector('[data-turn-id]')
  expect(await panel.isOpen()).toBe(false)
})

test('the panel changes its language, and the page that it shows runs on', async () => {
  const { page } = inUse.program
  const speak = async (language: 'en' | 'zh') => {
    await page.click('#btn-settings')
    await page.click(`#user-menu-lang-${language}`)
  }
  await chat.newTask()
  await chat.say('/play samples')
  await panel.previews('海报')
  await panel.open('index.html')
  const frame = await panel.webPage()
  await frame.locator('button').click()
  await speak('en')
  await panel.shows('Preview')
  expect(await frame.$eval('output', ({ value }) => value)).toBe('1')
  await panel.tab('changes')
  await panel.shows('Changes (8)')
  await speak('zh')
  await panel.shows('变更（8）')
})

test('a picture that a command made stays in the list after a restart', async () => {
  const isListed = () => inUse.program.page.waitForSelector('.task-space__item[title="drawn.png"]')
  const isStored = () =>
    inUse.program.page.evaluate(async () => {
      const host = document.querySelector('.page--chat--with-space')!
      const taskId = window.TaskSpacePanel!.getMountedTaskId(host)!
      return JSON.stringify(await window.api.chatCache.loadHistory(taskId))
    })
  await chat.newTask()
  await chat.say('/play command:touch:drawn.png')
  await inUse.program.page.locator('button ::-p-text(允许一次)').click()
  await isListed()
  await expect.poll(isStored).toContain('"path":"drawn.png"')
  await inUse.program.quit()
  await start()
  await chat.openTask('/play command:touch:drawn.png')
  await chat.shows(/drawn/)
  await chat.say('/play text:2x2')
  await chat.shows(/drawn/, /0 1/)
  await isListed()
})
