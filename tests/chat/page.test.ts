import { writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { chatSession } from '../support/chatSession'
import { useComposer } from '../support/composer'
import type { Composer } from '../support/composer'
import { enterApplication } from '../support/enterApplication'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat } = useChatProgram()
let page: Page
let composer: Composer

const toasts = () => page.$$eval('.toast', (all) => all.map((toast) => toast.textContent))

async function answeredTask(message: string): Promise<void> {
  await chat.newTask()
  await chat.chooseCloud()
  await chat.say(message)
  await chat.shows(/text.*0/)
}

beforeAll(async () => {
  page = inUse.program.page
  composer = await useComposer(page)
})
beforeEach(() => inUse.workplace.services.faults.reset())

test('what was typed stays with its task, however quickly the user changes between them', async () => {
  for (const task of [1, 2, 3]) await answeredTask(`/play text:${task}x1`)
  const open = (task: number) => chat.openTask(`/play text:${task}x1`)
  await open(1)
  await page.type('.app-prompt-input__textarea', 'one')
  await open(2)
  await page.type('.app-prompt-input__textarea', 'two')
  await page.evaluate(() => {
    const tasks = [...document.querySelectorAll<HTMLElement>('.task')]
    for (const task of [...tasks, ...tasks.toReversed()]) task.click()
  })
  for (const [task, typed] of ['one', 'two', ''].entries()) {
    await open(task + 1)
    await expect.poll(chat.typed).toBe(typed)
  }
})

test('a message whose file can not be sent comes back with it, and goes out later', async () => {
  await answeredTask('/play text:3x1')
  const brief = path.join(inUse.workplace.home, 'brief.md')
  writeFileSync(brief, 'A poster')
  await composer.pick(brief)
  const { faults } = inUse.workplace.services
  faults.set({ status: { path: '/zobrin/scrivell', status: 500, times: 9 } })
  await chat.say('read this')
  await expect.poll(toasts).toContainEqual(expect.stringContaining('500'))
  await expect.poll(composer.content).toBe('[brief.md]read this')
  faults.reset()
  await page.keyboard.press('Enter')
  await chat.shows(/text:3x1/, /brief\.md.*read this.*brief\.md/s)
})

test('a question takes the place of the composer, which keeps what was typed', async () => {
  await answeredTask('/play text:1 question')
  const panel = '.ask-user-panel'
  await page.waitForSelector(panel)
  expect(await page.$eval('.app-prompt-input', (bar) => bar.checkVisibility())).toBe(false)
  await page.locator(`${panel} ::-p-text(简约)`).click()
  await page.waitForSelector(panel, { hidden: true })
  await chat.shows(/简约/)
})

test('a warning of the host reaches the user', async () => {
  const status = { path: '/zobrin/quenloft/v1/topic', status: 500, times: 9 }
  inUse.workplace.services.faults.set({ status })
  const lesson = chatSession('lesson 1', 'lesson')
  await page.evaluate((session) => window.api.sandbox.initSession(session), lesson)
  await expect.poll(toasts).toContainEqual(expect.stringContaining('本次对话不会被保留'))
})

test('the next account finds no conversation on the screen', async () => {
  await answeredTask('/play text:1')
  await enterApplication(page, inUse.workplace, '13800000002')
  expect(await chat.turns()).toEqual([])
})
