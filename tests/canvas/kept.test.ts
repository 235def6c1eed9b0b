/*
 * Checks what a canvas conversation keeps when it is interrupted by a reload, a restart, a kill, a
 * sign-out or a lost network. Each test opens its own canvas with `openNew`, brings the
 * conversation into some state, leaves it, and compares the turns after `openCanvas` with those
 * before. `keptOf` looks at the files on disk instead, to see that they go when the canvas is
 * deleted.
 */
import { readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { useCanvasChat } from '../support/canvasChat'
import { enterApplication } from '../support/enterApplication'
import { killWithBrowser } from '../support/killWithBrowser'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, start } = useChatProgram()
const page = () => inUse.program.page
const faults = () => inUse.workplace.services.faults
const chat = useCanvasChat(page)

afterEach(() => faults().reset())

async function openNew(): Promise<number> {
  const id = await layOutCanvas(page(), inUse.workplace)
  await openCanvas(page(), id)
  return id
}

/**
 * Each way of leaving is a function, so that it finds the program that runs when the test calls
 * it. After a kill, `start` waits until the old program is gone.
 */
const leaving: [string, () => Promise<unknown>][] = [
  ['a look at another canvas', openNew],
  ['a reload', () => page().reload()],
  ['a kill', () => killWithBrowser(inUse.program).then(start)],
]
test.each(leaving)(
  'a message whose session was still starting outlives %s, and goes where it was to go',
  async (_, leave) => {
    const id = await openNew()
    await chat.chooseCloud()
    await page().locator('.vue-flow__node-container ::-p-text(Develop)').click()
    await page().waitForSelector('.chat-workspace__stage')
    await chat.invite('沐舟')
    await chat.askFor('专家点评')
    // Holds the start of the session back for a minute, far longer than the test needs to leave
    // while the message still waits.
    faults().set({ delayMs: 60_000 })
    await chat.say('看看这个')
    await page().waitForSelector('.learning-input.is-disabled')
    // Lifted before leaving, so that the delay does not also slow down what is loaded afterwards.
    faults().reset()
    await leave()
    await openCanvas(page(), id)
    const asked = '专家点评.*看看这个'
    await chat.shows(new RegExp(`^${asked}.*重试`, 's'))
    // The message stands in the conversation with a way to retry, so it must not also come back as
    // a draft in the input.
    expect(await chat.typed()).toBe('')
    await page().locator('.canvas-chat .error-block button').click()
    await chat.shows(new RegExp(`^${asked}.*沐舟.*理由写在旁边`, 's'))
    await chat.hasAnswered()
    // The choice is now fixed to the cloud: the repeated message went where it was meant to go
    // before the interruption.
    await page().waitForSelector('.chat-workspace .choice:disabled ::-p-text(云端任务)')
    await page().reload()
    await openCanvas(page(), id)
    // The past also has what lay in the stage.
    await chat.shows(/^专家点评.*五片玻璃.*看看这个.*沐舟.*理由写在旁边/s)
  },
)

/**
 * The separator closes the id, so that canvas 1 does not also find the files of `canvas-12`.
 */
const keptOf = (canvasId: number) => {
  const files = readdirSync(path.join(inUse.program.userData, 'chat-cache'), { recursive: true })
  return files.filter((file) => String(file).includes(`canvas-${canvasId}${path.sep}`))
}

test('a message that failed says why after a reload too, and is forgotten with its canvas', async () => {
  const id = await openNew()
  await chat.say('你好')
  await chat.shows(/你好.*练习助手/s)
  await chat.hasAnswered()
  await page().setOfflineMode(true)
  await chat.say('还在吗')
  const all = [/你好/, /还在吗.*网络.*重试/s]
  await chat.shows(...all)
  // Back online before the reload, so the network error seen afterwards comes from what was kept
  // and not from a new failure.
  await page().setOfflineMode(false)
  await page().reload()
  await openCanvas(page(), id)
  await chat.shows(...all)
  // Without this, the check for an empty list at the end would also pass if nothing had ever been
  // stored.
  expect(keptOf(id)).not.toEqual([])
  await page().evaluate(() => void (location.hash = '/canvas'))
  await page().locator('.project').hover()
  await page().locator('.project [aria-haspopup]').click()
  await page().locator('[role=menuitem] ::-p-text(删除)').click()
  await expect.poll(() => keptOf(id)).toEqual([])
})

test('a repeated message has the documents and pictures that it had, also after a restart', async () => {
  const id = await openNew()
  const { home } = inUse.workplace
  const files = ['brief.md', 'sketch.svg'].map((name) => path.join(home, name))
  writeFileSync(files[0]!, 'A poster')
  writeFileSync(files[1]!, '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"/>')
  await (await page().$('.canvas-chat > input[type=file]'))!.uploadFile(...files)
  // Both files must have become chips before the message is sent, or it could go without them.
  await expect.poll(async () => (await chat.chips()).length).toBe(2)
  await chat.say('收到了吗')
  // The answer lists what the agent received: "A poster" has eight characters, hence `8 B`.
  const received = /brief\.md.*收到了吗.*收到的附件.*brief\.md.*8 B/s
  await chat.shows(received)
  await page().waitForSelector('.user-bubble img[src^="sandbox-file:"]')
  await chat.hasAnswered()
  await inUse.program.quit()
  await start()
  await openCanvas(page(), id)
  await chat.shows(received)
  await page().locator('.canvas-chat [aria-label=重新生成]').click()
  // Asking again adds a second turn, which must match the same pattern, with one named picture in
  // each of the two.
  await chat.shows(received, received)
  const pictures = () =>
    page().$$eval('.canvas-chat .user-bubble img[alt]:not([alt=""])', (all) => all.length)
  await expect.poll(pictures).toBe(2)
})

test.each(['local', 'cloud'])(
  'an answer (%s) that its user cut off by signing out says so, and can be asked for again',
  async (place) => {
    const id = await openNew()
    if (place === 'cloud') await chat.chooseCloud()
    await chat.say('/play slow:8000')
    // The answer has to be under way before signing out, or there would be nothing to cut off.
    await chat.shows(/\.\.\./)
    await page().click('#btn-settings')
    await page().click('#user-menu-logout')
    await page().waitForSelector('.signed-out')
    await enterApplication(page(), inUse.workplace)
    await openCanvas(page(), id)
    // Either reason is accepted, the sign-out or the end of the program. `[^]*` matches anything,
    // line breaks included.
    await chat.shows(/\.\.[^]*(退出登录时，回答被中断了|程序在这一轮完成之前退出了)[^]*重试/)
    await page().locator('.canvas-chat .error-block button').click()
    // The first turn keeps its cut-off dots, and thirty in a row show that the repeated answer ran
    // on.
    await chat.shows(/\.\./, /\.{30}/)
  },
)
