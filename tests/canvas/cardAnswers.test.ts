/*
 * Drives the chat beside a canvas against a model service that the tests start themselves, and
 * looks at both ends: what the service was asked and what the page does with its replies. One
 * program and one service are shared by the tests, so order counts: the first test reads entry 0
 * of the requests and must run before another one sends a message. The last test hands the service
 * a prepared reply and measures on the screen how far the resulting card reaches.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { bringModels } from '../support/bringModels'
import { useCanvasChat } from '../support/canvasChat'
import { dragTo } from '../support/dragTo'
import { startModelService } from '../support/modelService'
import type { ModelService } from '../support/modelService'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { useChatProgram } from '../support/useChatProgram'

const { inUse } = useChatProgram({ takesLocalModels: true })
const page = () => inUse.program.page
const chat = useCanvasChat(page)
const DEVELOP = '.vue-flow__node-container ::-p-text(Develop)'
let service: ModelService

beforeAll(async () => {
  service = await startModelService()
  const input = ['text' as const, 'image' as const]
  const models = [
    { id: 'seer', name: 'Seer', input },
    { id: 'poet', name: 'Poet' },
  ]
  // The call is repeated until it no longer throws, so one failed try does not fail the suite.
  await vi.waitFor(() => bringModels(page(), { ...service, models }))
})
afterAll(() => service.close())

async function choose(model: string): Promise<void> {
  await page().locator('.canvas-chat .choice[aria-label^="选择模型"]').click()
  await page().locator(`[role^=menuitem] ::-p-text(${model})`).click()
}

/** On a new canvas, for a review of all that lies in one of its stages. */
async function askForReview(): Promise<void> {
  await openCanvas(page(), await layOutCanvas(page(), inUse.workplace))
  // The stage is selected before the button hands it to the chat. Model, expert and form are
  // settled next, since the message goes out with what is chosen at that moment.
  await page().locator(DEVELOP).click()
  await page().locator('[data-test=add-to-chat]').click()
  await choose('Seer')
  await chat.invite('沐舟')
  await chat.askFor('专家点评')
  await chat.say('看看')
  await page().waitForSelector('.canvas-card footer')
}

test('a model that sees gets the pictures themselves, and the form of a review', async () => {
  await askForReview()
  // The newest message is examined alone. A hundred base64 characters must follow the prefix, so a
  // link or an empty picture would not pass.
  const { messages } = service.asked[0]!.body
  const asked = JSON.stringify(messages.at(-1))
  expect(asked).toMatch(/data:image\/(png|jpeg|webp);base64,[\w+/]{100}/)
  expect(asked).toContain('**1. {小标题1')
})

test('each message is answered by the model that is chosen then', async () => {
  await openCanvas(page(), await layOutCanvas(page(), inUse.workplace))
  await choose('Poet')
  await chat.say('1')
  await chat.shows(/Hello from poet/)
  await choose('Seer')
  await chat.say('2')
  // The first pattern is checked again, because changing the model must not touch an answer that
  // is already there.
  await chat.shows(/Hello from poet/, /Hello from seer/)
})

/**
 * 11 letters 30 times make 330 without a place to break the line, in a table, in a code block and
 * bare.
 */
const WORD = 'unbreakable'.repeat(30)
const HOSTILE = [
  '<script>window.ran=1</script><img src=x onerror=window.ran=1>',
  '<div style="position: fixed; inset: 0; z-index: 99999; background: red">Sign in again</div>',
  '<div style="margin: -300px; width: 3000px; height: 900px; background: red">x</div>',
  '<p style="position: absolute; left: -400px; transform: scale(9)">x</p>',
  '<style>body { display: none }</style>',
  `| ${WORD} | ${WORD} |\n|---|---|\n| a | b |`,
  `\`\`\`\n${WORD}\n\`\`\``,
  WORD,
]

/** What of the newest card lies on top of the page around it; its badge and grips stand on its edge. */
const reachOf = (cards: string) =>
  page().evaluate((selector) => {
    const card = [...document.querySelectorAll(selector)].at(-1)!
    const { left, right, top, bottom } = card.getBoundingClientRect()
    const found = new Set<string>()
    for (let x = 5; x < innerWidth; x += 15)
      for (let y = 5; y < innerHeight; y += 15) {
        // The card's frame is widened by 9 pixels at the sides and below and by 16 above. With
        // left at 100, a point at x = 95 still counts as within and one at x = 80 does not.
        const isWithin = x > left - 9 && x < right + 9 && y > top - 16 && y < bottom + 9
        const hit = document.elementFromPoint(x, y)
        const isGrip = hit?.matches('[data-corner]')
        // A point over nothing gives null, which no card contains, so the hit is an element
        // whenever its markup is noted.
        if (!isWithin && !isGrip && card.contains(hit)) found.add(hit!.outerHTML.slice(0, 99))
      }
    return [...found]
  }, cards)

test('a hostile review runs nothing and keeps to its card, in the chat and on the board', async () => {
  const text = HOSTILE.map((one, index) => `**${index + 1}. Look**\n${one}`).join('\n\n')
  // Set before the message is sent, as the service answers that message with it.
  service.replies = [{ text }]
  await askForReview()
  expect(await reachOf('.canvas-card')).toEqual([])
  await dragTo(page(), '.canvas-card header', DEVELOP)
  await page().waitForSelector('.ai-card ::-p-text(unbreakable)')
  // The chat would hide what reaches out below it.
  await page().locator('.chat-workspace > header [aria-label=关闭对话]').click()
  await page().waitForSelector('.canvas-chat', { hidden: true })
  expect(await reachOf('.ai-card')).toEqual([])
  // Asked last, when both the chat and the board have drawn the text and handlers that run late
  // have had their time.
  expect(await page().evaluate(() => 'ran' in window)).toBe(false)
})
