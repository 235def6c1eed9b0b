/*
 * End-to-end tests drive the experts in cloud tasks through the rendered page: picking one,
 * switching to another, and what is shown while the backend fails or is slow. The tests share one
 * program and its workplace, so their order matters: the last one opens the task that the first
 * one created. Faults are set on the shared services and have to be reset before a later step can
 * count on normal answers.
 */
import { expect, test } from 'vitest'
import { speak } from '../support/speak'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()
/**
 * Looked up at each call, because a restart within a test puts another page in place of the old
 * one.
 */
const page = () => inUse.program.page
const goTo = (hash: string) => page().evaluate((target) => void (location.hash = target), hash)
const answerers = () =>
  page().$$eval('.agent-header strong', (names) => names.map((name) => name.textContent))

test('an expert is called in with a question, answers by name, and makes way for another', async () => {
  await goTo('#/experts')
  await page().locator('[data-test=expert-crvexpert0000201] h3 button').click()
  await page().locator('.expert-overview__question').click()
  await page().waitForSelector('.home .expert-chip')
  // Clicking the suggested question fills in the input but does not send it, so the text is
  // checked before the send button is pressed.
  expect(await chat.typed()).toBe('帮我理清一个预约应用的主流程')
  await chat.chooseCloud()
  await page().click('.app-prompt-input__send:enabled')
  await chat.shows(/我是沐舟.*人格是.*交互流程设计师沐舟/s)

  await page().click('.app-prompt-input button[aria-haspopup=menu]')
  await page().locator('[role=menuitem] ::-p-text(专家)').click()
  await page().locator('.expert-picker [role=option] ::-p-text(闻笛)').click()
  await chat.say('然后呢？')
  // The earlier answer must still stand beside the new one. The s flag lets the dots run across
  // line breaks within an answer.
  await chat.shows(/沐舟/, /我是闻笛.*可用性测试专家闻笛/s)
  expect(await answerers()).toEqual(['沐舟', '闻笛'])

  await inUse.program.quit()
  await start()
  await chat.openTask('帮我理清一个预约应用的主流程')
  // Reading the names does not wait for them to be rendered, so the restored task is polled.
  await expect.poll(answerers).toEqual(['沐舟', '闻笛'])
  await page().waitForSelector('.conversation__input .expert-chip ::-p-text(闻笛)')
})

test('without the experts’ backend one reads why there are none, and finds them once it is back', async () => {
  inUse.workplace.services.faults.set({
    status: { path: '/zobrin/scrivell/v1/agent/list', status: 503, times: 99 },
  })
  await page().reload()
  await page().waitForSelector('nav button')
  await page().waitForSelector('.app-prompt-input__textarea')
  await goTo('#/experts')
  await page().waitForSelector('[role=alert] ::-p-text(专家列表加载失败)')
  inUse.workplace.services.faults.reset()
  await page().locator('[role=alert] button').click()
  await page().waitForSelector('[data-test=expert-crvexpert0000101]')
})

test('an expert whose details are slow to come shows that they are on their way', async () => {
  await goTo('#/experts')
  const card = '[data-test=expert-crvexpert0000202]'
  await page().waitForSelector(card)
  // Set after the card is there, so that the delay meets the request for the details and not the
  // list itself.
  inUse.workplace.services.faults.set({ delayMs: 1500 })
  await page().click(`${card} h3 button`)
  await page().waitForSelector(`${card} .ui-spinner`)
  await page().waitForSelector('.expert-overview ::-p-text(闻笛)')
  inUse.workplace.services.faults.reset()
  await page().waitForSelector(`${card} .ui-spinner`, { hidden: true })
})

test('an expert stays in a task when the page speaks another language', async () => {
  await speak(page(), 'en-US')
  await chat.openTask('帮我理清一个预约应用的主流程')
  // The task was left with its second expert. The chip now has to give the same expert an English
  // name, though the message was sent under the Chinese one.
  await page().waitForSelector('.conversation__input .expert-chip ::-p-text(Wen Di)')
})
