import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { useComposer } from '../support/composer'
import { useFilesPanel } from '../support/filesPanel'
import { killWithBrowser } from '../support/killWithBrowser'
import { enterApplication } from '../support/enterApplication'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()
const page = () => inUse.program.page

beforeEach(() => inUse.workplace.services.faults.reset())

test('a message whose agent was not yet reached when its user left is there for them again', async () => {
  await chat.chooseCloud()
  inUse.workplace.services.faults.set({ delayMs: 60_000 })
  await chat.say('Keep this')
  await chat.shows(/Keep this/)
  await page().click('#btn-settings')
  await page().click('#user-menu-logout')
  await page().waitForSelector('.signed-out')
  inUse.workplace.services.faults.reset()
  await enterApplication(page(), inUse.workplace)
  await chat.openTask('Keep this')
  await page().locator('.error-block button').click()
  await chat.shows(/Keep this[^]*practice agent/)
})

test('a task is in the list though program and browser were killed as its answer began', async () => {
  // Page storage may have been written just then.
  for (const task of ['text:1x7', 'text:1x8', 'text:1x9']) {
    await chat.newTask()
    await chat.say(`/play ${task} slow:60000`)
    await chat.shows(/0 ·/)
    await killWithBrowser(inUse.program)
    await start()
    await chat.openTask(task)
    await chat.shows(/0 ·/)
  }
})

test.each(['local', 'cloud'])(
  'an answer (%s) that its user cut off by signing out says so, and can be asked for again',
  async (place) => {
    await chat.newTask()
    if (place === 'cloud') await chat.chooseCloud()
    await chat.say(`/play slow:8000 ${place}`)
    await chat.shows(/\.\.\./)
    await page().click('#btn-settings')
    await page().click('#user-menu-logout')
    await page().waitForSelector('.signed-out')
    await enterApplication(page(), inUse.workplace)
    await chat.openTask(`/play slow:8000 ${place}`)
    await chat.shows(/\.\.[^]*(退出登录时，回答被中断了|程序在这一轮完成之前退出了)[^]*重试/)
    await page().locator('.error-block button').click()
    await chat.shows(/\.\./, /\.{30}/)
  },
)

test('after the sandbox was cleared on the home page, a task on this machine is answered', async () => {
  await chat.newTask()
  await page().click('#btn-settings')
  await page().click('#user-menu-clear-sandbox')
  await page().locator('button ::-p-text(确认清理)').click()
  await page().waitForSelector('.toast ::-p-text(沙箱)')
  await chat.say('Are you there?')
  await chat.shows(/practice agent/)
})

test('messages that failed stand where they were said, whole, after others and a reload', async () => {
  await chat.newTask()
  await chat.chooseCloud()
  const long = `Long: ${'words '.repeat(1_500)}end`
  const status = { path: '/zobrin', status: 503, times: 1_000 }
  inUse.workplace.services.faults.set({ status })
  const composer = await useComposer(page())
  await composer.focus()
  await composer.paste({ text: long })
  await page().keyboard.press('Enter')
  await page().waitForSelector('.error-block')
  await chat.say('Another')
  await expect.poll(() => page().$$('.error-block')).toHaveLength(2)
  inUse.workplace.services.faults.reset()
  await chat.say('/play text:1x7')
  const all = [/words end/, /Another/, /0 ·/]
  await chat.shows(...all)
  await page().reload()
  await chat.shows(...all)
  expect(await page().$$('.error-block')).toHaveLength(2)
})

test('what a user wrote and attached is the same after a restart, can be opened and is sent again', async () => {
  const folder = path.join(inUse.workplace.home, '.plans')
  mkdirSync(folder)
  const plan = path.join(folder, 'my plan.txt')
  writeFileSync(plan, 'A poster')
  await chat.newTask()
  await chat.say('### 写一段介绍')
  await chat.shows(/写一段介绍/)
  const composer = await useComposer(page())
  await composer.pick(plan)
  const words = 'Read it\n### Why\n@anna\n\n\n<user_story>Ann</user_story>'
  await composer.focus()
  await composer.paste({ text: words })
  await chat.say('')
  const bubbles = () =>
    page().$$eval('.user-bubble', (all) => all.map(({ textContent }) => textContent?.trim()))
  const said = ['### 写一段介绍', `my plan.txt${words}`]
  await expect.poll(bubbles).toEqual(said)
  await chat.shows(/写一段介绍/, /my plan\.txt[^]*my plan\.txt/)
  await inUse.program.quit()
  // Then only the agent knows them.
  rmSync(path.join(inUse.program.userData, 'chat-cache'), { recursive: true })
  await start()
  await chat.openTask('写一段介绍')
  await expect.poll(bubbles).toEqual(said)
  await page().click('.user-bubble ::-p-text(my plan.txt)')
  await useFilesPanel(page).previews('A poster')
  await page().locator('[data-turn-id]:last-of-type [aria-label=重新生成]').click()
  await expect.poll(bubbles).toEqual([...said, said[1]])
  await chat.shows(/写一段介绍/, /my plan/, /my plan\.txt[^]*my plan\.txt/)
})

test('a page that an agent drew keeps what was changed in its file', async () => {
  const drawn = () => {
    const tasks = path.join(inUse.program.userData, 'tasks')
    const name = readdirSync(tasks, { recursive: true }).find((one) =>
      /widgets.*html$/.test(String(one)),
    )
    return name && path.join(tasks, String(name))
  }
  await chat.newTask()
  await chat.say('/play widget:html')
  await expect.poll(drawn).toBeTruthy()
  await page().waitForSelector('.message-actions')
  const file = drawn()!
  writeFileSync(file, 'changed')
  await inUse.program.quit()
  await start()
  await chat.openTask('/play widget:html')
  await chat.shows(/问卷结果/)
  await chat.say('/play text:1x7')
  await chat.shows(/问卷结果/, /0 ·/)
  expect(readFileSync(file, 'utf8')).toBe('changed')
})
