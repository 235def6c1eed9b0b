/*
 * Breaks the cloud agent's connections, replies, sessions and sign-in one at a time, and checks
 * that no message is lost and no answer left in pieces. Most tests first exchange a "Hello", so
 * that the agent is already running when the fault is set and the fault meets the message after
 * it. Several type into the composer meanwhile, because recovering must not overwrite what stands
 * there. The faults are reset after each test, and the program runs in English throughout.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { Faults } from '../../services/faults'
import { useCanvasChat } from '../support/canvasChat'
import { enterApplication } from '../support/enterApplication'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { speak } from '../support/speak'
import { useChatProgram } from '../support/useChatProgram'

const { inUse } = useChatProgram()
const page = () => inUse.program.page
const faults = () => inUse.workplace.services.faults
const chat = useCanvasChat(page)
/**
 * Earlier turns may have the same buttons, and the newest one is meant. Without a match this
 * throws.
 */
const clickLast = async (selector: string) =>
  (await page().$$(`.canvas-chat ${selector}`)).at(-1)!.click()

beforeAll(() => speak(page(), 'en-US'))
afterEach(() => faults().reset())

/** A new canvas whose agent is in the cloud. */
async function prepare(): Promise<number> {
  const id = await layOutCanvas(page(), inUse.workplace, { language: 'en' })
  await openCanvas(page(), id)
  await chat.chooseCloud()
  return id
}

async function attach(): Promise<void> {
  const brief = path.join(inUse.workplace.home, 'brief.md')
  writeFileSync(brief, 'A poster')
  await (await page().$('.canvas-chat > input[type=file]'))!.uploadFile(brief)
  await expect.poll(chat.chips).toEqual(['brief.md'])
}

const RETRY = '.error-block button'
const REGENERATE = '[aria-label=Regenerate]'

// Each row gives a name, the fault, what the page says about it, and the button that helps: a lost
// connection offers a retry, a refusal is repeated like an answer.
test.each<[string, Faults, RegExp, string]>([
  ['was lost', { promptConnectionLost: 9 }, /connection dropped/, RETRY],
  ['is refused', { status: { path: '/agents', status: 503, times: 99 } }, /503/, REGENERATE],
])(
  'a review whose connection %s is asked for again as it was, and what is being typed stays',
  async (_, fault, reason, remedy) => {
    await prepare()
    await chat.say('Hello')
    await chat.shows(/Hello.*practice/s)
    await chat.hasAnswered()
    await attach()
    await chat.invite('Mu Zhou')
    await chat.askFor('Expert review')
    // Set when the file's chip is there and the review is prepared, so the fault falls on the
    // sending.
    faults().set(fault)
    await chat.say('Look')
    await chat.shows(/Hello/, reason)
    // Typed while the failed turn still stands there, to see that asking again takes its own text
    // and leaves the composer alone.
    await page().type(chat.editor, 'Half a thought')
    faults().reset()
    await clickLast(remedy)
    const asked = 'Expert review.*brief\\.md.*Look.*Mu Zhou'
    const answered = new RegExp(`^${asked}.*Write the reason`, 's')
    // Still two turns: the failed one is replaced. It has to hold the form, the file, the words
    // and the expert as they were.
    await chat.shows(/Hello/, answered)
    expect(await chat.typed()).toBe('Half a thought')
  },
)

test('an answer whose connection broke off is whole once that is back, and what is being typed stays', async () => {
  await prepare()
  await chat.say('Hello')
  await chat.shows(/Hello.*practice/s)
  await chat.hasAnswered()
  // The stream is cut early, and the first two tries to take it up again are refused as well.
  faults().set({ cutStreamAfter: 5, streamStatus: { status: 503, times: 2 } })
  await chat.say('/play slow:3000 text:1x7')
  await chat.shows(/Hello/, /\.\n?.*connection dropped/s)
  await page().type(chat.editor, 'Half a thought')
  // The dots run on to the closing "0 ·", so the part that came before the cut and the part after
  // it make one answer.
  await chat.shows(/Hello/, /\.{30,}\s*0 ·/)
  await chat.hasAnswered()
  expect(await chat.typed()).toBe('Half a thought')
  // The notice of the broken connection must go once the answer is complete.
  expect((await chat.turns()).join()).not.toContain('connection dropped')
})

test.each([500, 0])('a message whose reply is lost (%i) is answered', async (status) => {
  await prepare()
  await chat.say('Hello')
  await chat.shows(/Hello.*practice/s)
  await chat.hasAnswered()
  faults().set({ promptReply: { status, times: 1 } })
  await chat.say('/play slow:3000 text:1x7')
  await chat.shows(/Hello/, /\.{30,}\s*0 ·/)
  await chat.hasAnswered()
  // The agent did get the message although its reply was lost. Had the page sent it a second time,
  // the first could show up as cancelled.
  expect((await chat.turns()).join()).not.toContain('cancelled')
})

test('a message that finds the agent still at an answer whose connection broke stays in the composer', async () => {
  await prepare()
  await chat.say('Hello')
  await chat.shows(/Hello.*practice/s)
  await chat.hasAnswered()
  // 99 refusals keep the connection down until the faults are reset, so the page cannot catch up
  // earlier.
  faults().set({ cutStreamAfter: 5, streamStatus: { status: 503, times: 99 } })
  await chat.say('/play slow:8000 text:1x7')
  await chat.shows(/Hello/, /connection dropped/)
  await page().type(chat.editor, 'And then?')
  faults().reset()
  // Sent when the backend can be reached again but the agent is still busy with its eight seconds.
  await page().keyboard.press('Enter')
  await chat.shows(/Hello/, /\.{50,}\s*0 ·/)
  await chat.hasAnswered()
  // The first answer has been completed, and the new message has neither gone out nor been lost.
  // It takes a second sending.
  expect(await chat.typed()).toBe('And then?')
  await chat.sendAgain()
  await chat.shows(/Hello/, /\.{50,}\s*0 ·/, /And then.*practice/s)
})

test('an answer that goes on while the page is opened anew is whole, though its connection went', async () => {
  const id = await prepare()
  await chat.say('/play slow:20000 text:1x7')
  await chat.shows(/\.{3}/)
  await page().reload()
  await openCanvas(page(), id)
  // The stop button shows that the reopened page has found the running answer. The connection is
  // cut only after that.
  await page().waitForSelector('.canvas-chat .send-control.is-stop')
  faults().set({ cutStreamAfter: 0 })
  await chat.shows(/\.{60,}\s*0 ·/)
  await chat.hasAnswered()
})

test('a model that fails is asked again, and another one when its answers are too short', async () => {
  await prepare()
  await attach()
  await chat.say('/play error:429')
  const failed = /brief\.md.*error:429.*ended unexpectedly: 429/s
  await chat.shows(failed)
  await clickLast(RETRY)
  // The retry fails like the first try and adds a turn, so the same pattern is expected twice.
  await chat.shows(failed, failed)
  await chat.say('/play stop:max_tokens')
  await page().locator('.canvas-chat button ::-p-text(Switch and retry)').click()
  // Both answers remain, the short one and the one from the other model, which is cut off as well.
  await chat.shows(failed, failed, /max_tokens/, /max_tokens.*cut off/s)
  // The switch holds beyond the retry: the composer now names the other model.
  await page().waitForSelector('.learning-input [aria-label$="Practice Long"]')
})

test('a session that has expired is made anew, without its past', async () => {
  await prepare()
  await chat.say('Hello')
  await chat.shows(/Hello.*practice/s)
  await chat.hasAnswered()
  faults().set({ promptNotFound: 1 })
  await chat.say('Once more')
  // The notice stands at the input and not in a turn, since the message was never taken.
  await page().waitForSelector('.chat-workspace__input .error-block ::-p-text(has expired)')
  await clickLast(RETRY)
  await page().locator('.ui-dialog button ::-p-text(Clear and start over)').click()
  // Empty, because starting over gives up the old turns. The next message is therefore the very
  // first, which the anchor below checks.
  await chat.shows()
  await chat.say('Again')
  await chat.shows(/^Again.*practice/s)
})

test('a message that an expired sign-in held up waits until its author is back', async () => {
  const id = await prepare()
  // One refusal is enough to sign the user out while the message is on its way.
  faults().set({ status: { path: '/zobrin/canvas/v1/runtime', status: 401, times: 1 } })
  await chat.say('Hello')
  await page().waitForSelector('.signed-out')
  await enterApplication(page(), inUse.workplace)
  await openCanvas(page(), id)
  // Nothing is typed anew, so the message must have waited in the composer while its author signed
  // in.
  await chat.sendAgain()
  await chat.shows(/Hello.*practice/s)
})
