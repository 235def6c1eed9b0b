/*
 * Invites experts into a canvas chat in the cloud and checks by their answers that each speaks
 * with their own persona. An invitation brings skills that take time to arrive, so the tests wait
 * with `isReady` before the message that relies on them.
 */
import { test } from 'vitest'
import { useCanvasChat } from '../support/canvasChat'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat: task } = useChatProgram()
const page = () => inUse.program.page
const chat = useCanvasChat(page)
/**
 * With `hidden`, this also resolves at once when there is no spinner at all.
 */
const isReady = () => page().waitForSelector('.expert-bar__tag .ui-spinner', { hidden: true })

/**
 * The `s` flag lets `.*` run across line breaks between the greeting and the persona.
 */
const MU_ZHOU = /我是沐舟.*人格是.*交互流程设计师沐舟/s
const WEN_DI = /我是闻笛.*人格是.*可用性测试专家闻笛/s

async function openNew(): Promise<void> {
  await openCanvas(page(), await layOutCanvas(page(), inUse.workplace))
  await chat.chooseCloud()
}

test('whoever is invited beside a canvas in the cloud speaks for themselves, however often they are called', async () => {
  await openNew()
  await chat.invite('沐舟')
  // Nothing is under way before the first message.
  await isReady()
  await chat.say('你好')
  await chat.shows(MU_ZHOU)
  inUse.workplace.services.faults.set({ skillsLandLateMs: 3_000 })
  // Called in, sent away and called in again, while the first delivery is under way.
  for (let time = 0; time < 3; time++) await chat.invite('闻笛')
  await isReady()
  inUse.workplace.services.faults.reset()
  await chat.say('然后呢？')
  await chat.shows(MU_ZHOU, WEN_DI)
  await chat.hasAnswered()
})

test('an expert who has answered in a task comes to a canvas as well', async () => {
  await page().evaluate(() => void (location.hash = '#/experts'))
  await page().locator('[data-test=expert-crvexpert0000202] h3 button').click()
  await page().locator('.expert-overview__question').click()
  await page().waitForSelector('.home .expert-chip')
  await task.chooseCloud()
  await page().click('.app-prompt-input__send:enabled')
  // The answer has to be there before the canvas is opened, so that this expert has already been
  // used in another task.
  await task.shows(WEN_DI)
  await openNew()
  await chat.invite('沐舟')
  await chat.say('你好')
  await chat.shows(MU_ZHOU)
  await chat.invite('闻笛')
  await isReady()
  await chat.say('然后呢？')
  await chat.shows(MU_ZHOU, WEN_DI)
  await chat.hasAnswered()
})
