/*
 * Tries out in a real page what a user does with questions, attachments, copied words, made files
 * and thoughts. A test puts its state into window.conversation, waits for the page to draw it,
 * acts with keyboard or mouse, and then looks at the page or at the events that the stage
 * recorded. Reading those events also removes them, so an expectation sees just what came since
 * the last reading.
 */
import { expect, test } from 'vitest'
import type { AskUserBlockRecord, ChatTurn } from '../../src/renderer/conversation/chatTurn'
import { text, thinking, turn } from '../../src/renderer/turnView/testing/turns'
import { useStage } from '../support/useStage'

const stage = useStage('tests/turnView/stage.ts')
const show = (turns: ChatTurn[]) =>
  stage.page.evaluate((shown) => void (window.conversation.turns = shown), turns)
/**
 * Taking everything out with splice both returns the events and empties the list in the page for
 * the next reading.
 */
const asked = () => stage.page.evaluate(() => window.conversation.asked.splice(0))
const press = async (...keys: ('Tab' | 'Enter' | 'Space')[]) => {
  for (const key of keys) await stage.page.keyboard.press(key)
}

const PICTURE =
  'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"/>'

const options = ['A', 'B'].map((label) => ({ label, description: '' }))
const ONE = { id: 'one', question: 'One?', options }
const MANY = { id: 'many', question: 'Many?', options, multiSelect: true }

async function ask(...questions: (typeof ONE)[]): Promise<void> {
  const question: AskUserBlockRecord = {
    id: 'ask',
    type: 'ask_user',
    createdAt: 0,
    question: '',
    status: 'waiting',
    schema: { questions },
  }
  await stage.page.evaluate((block) => void (window.conversation.question = block), question)
  // The evaluation can return before Vue has drawn the new state, so the first question's words
  // are awaited before anything is pressed.
  await stage.page.waitForSelector(`.ask-user-panel ::-p-text(${questions[0]!.question})`)
}

test('questions are answered with the keyboard alone', async () => {
  await ask(ONE, MANY)
  // The Tabs below are counted from the panel itself, so it must have the focus before the first
  // one.
  await stage.page.waitForSelector('.ask-user-panel:focus')
  // Past "next" and "close" to the second choice.
  await press('Tab', 'Tab', 'Tab', 'Tab', 'Enter')
  await stage.page.waitForSelector('.ask-user-panel:focus ::-p-text(Many?)')
  // Space marks A and, one Tab further, B without leaving the question; the next Tab reaches the
  // field for words of one's own.
  await press('Tab', 'Tab', 'Tab', 'Space', 'Tab', 'Space', 'Tab')
  await stage.page.keyboard.type('own')
  await press('Tab', 'Enter')
  // Answers go by question id, with several choices joined by line breaks. The last value is a
  // summary: " / " stands between the choices of one question and "；" between questions.
  expect(await asked()).toEqual([
    ['submit', 'ask', { one: 'B', many: 'A\nB\nown' }, 'B；A / B / own'],
  ])
})

test('a question that asks for words takes what is typed, but nothing that was meant for another field', async () => {
  const isFocused = (field: string) => stage.page.waitForSelector(`${field}:focus`)
  // Without a question the stage removes the panel, so asking the same one again builds a new
  // panel that has to decide anew where the focus goes.
  const withdraw = () => stage.page.evaluate(() => void (window.conversation.question = undefined))
  const inWords = { id: 'why', question: 'Why?', options: [] }
  await withdraw()
  await ask(inWords)
  // Nothing else is being written in here, so the field itself may take the focus.
  await isFocused('.ask-user-panel input')
  await withdraw()
  await stage.page.evaluate(() => {
    const composer = document.createElement('p')
    composer.contentEditable = 'true'
    composer.textContent = 'Half a sentence'
    document.body.append(composer)
    composer.focus()
    // The page hides its composer as soon as the question stands there.
    new MutationObserver(() => composer.remove()).observe(document.body, {
      childList: true,
      subtree: true,
    })
  })
  await ask(inWords)
  // The composer had the focus when the question came. Now the panel takes it and not its input,
  // so keys meant for the half-written sentence do not end up in the answer.
  await isFocused('.ask-user-panel')
})

test('what leads to the last question does not send the answers too', async () => {
  // Looked up again for each use, so that the button is the one that stands there at that moment.
  const next = () => stage.page.$('.ask-user-panel footer .ui-button--primary')
  await ask(MANY, ONE)
  await stage.page.click('.question-options button')
  await (await next())!.press('Enter')
  await stage.page.waitForSelector('.ask-user-panel:focus ::-p-text(One?)')
  await stage.page.click('.ask-user-panel header button')
  await stage.page.waitForSelector('.ask-user-panel ::-p-text(Many?)')
  // The first click leads from "Many?" to "One?", and the second follows at once on the same spot,
  // where the last question has its own button by then.
  await (await next())!.click({ count: 2 })
  await stage.page.waitForSelector('.ask-user-panel ::-p-text(One?)')
  // The last question was reached once by Enter and once by a double click, and neither may have
  // submitted anything.
  expect(await asked()).toEqual([])
})

test('options keep apart in a low window', async () => {
  const text = '先画草图，再选颜色，最后把海报做成网页'
  const long = [1, 2, 3, 4].map((label) => ({
    label: `${label} ${text}`,
    description: text.repeat(4),
  }))
  // The page is shared with the tests that follow, so its size is put back at the end.
  const before = stage.page.viewport()
  await stage.page.setViewport({ width: 700, height: 420 })
  await ask({ id: 'long', question: 'Long?', options: long })
  const places = await stage.page.$$eval('.question-options__text', (texts) =>
    texts.map((one) => one.getBoundingClientRect()).map(({ top, bottom }) => [top, bottom]),
  )
  // Each text must begin below the end of the one before it. The first has none before it and is
  // compared with -Infinity, which it passes at any place.
  for (const [index, [top]] of places.entries())
    expect(top).toBeGreaterThan(places[index - 1]?.[1] ?? -Infinity)
  await stage.page.setViewport(before)
})

test('what was attached opens, a picture in the page and a file where the page sends it', async () => {
  // The second address is valid but holds no picture data, so loading it as an image fails and its
  // tag has to do without one.
  const images = [
    { url: PICTURE, name: 'plan.png' },
    { url: 'data:,', name: 'broken.png' },
  ]
  const files = [{ name: 'notes.md', filePath: 'https://files.example/notes.md' }]
  await show([turn('', [text('Thanks')], { userMessage: { images, files } })])
  const tag = (name: string) => stage.page.locator(`.chat-attachment-list__tag ::-p-text(${name})`)
  await tag('notes.md').click()
  expect(await asked()).toEqual([['ClickFile', 'https://files.example/notes.md']])
  await tag('plan.png').click()
  await stage.page.waitForSelector('.image-preview')
  await stage.page.keyboard.press('Escape')
  // Waits until the preview is gone, which shows that Escape has closed it.
  await stage.page.waitForSelector('.image-preview', { hidden: true })
  // Without its picture a tag has the icon of its kind, and nothing to open.
  const broken = '.chat-attachment-list__tag:nth-child(2)'
  await stage.page.waitForSelector(`${broken} button:disabled img[src^="data:image/svg+xml"]`)
})

test('words copied from the bubble come without the gaps of its layout', async () => {
  await show([turn('first\n\n\n\n<b>second</b>', [text('Hi')])])
  await stage.page.waitForSelector('.user-bubble ::-p-text(second)')
  const copied = await stage.page.evaluate(() => {
    const bubble = document.querySelector('.user-bubble')!
    document.getSelection()!.selectAllChildren(bubble)
    // The event is made by hand with its own DataTransfer, so what the page's copy handler puts
    // there can be read without touching the system's clipboard. It is sent to the paragraph and
    // bubbles, as a real copy would.
    const clipboardData = new DataTransfer()
    const copy = new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true })
    bubble.querySelector('p')!.dispatchEvent(copy)
    return ['text/plain', 'text/html'].map((type) => clipboardData.getData(type))
  })
  // Four line breaks in a row come out as two. The tags were typed as text, so the plain form
  // keeps them and the HTML form escapes them.
  expect(copied).toEqual(['first\n\n<b>second</b>', 'first<br><br>&lt;b&gt;second&lt;/b&gt;'])
})

test('the files that a turn made show with their sizes', async () => {
  // Of the two only draft.svg is expected: it was created, while brief.md was merely viewed and is
  // not among the stage's sandbox files either. Its 1536 bytes are 1.5 times 1024 and show as 1.5
  // KB.
  const artifacts = (['view', 'create'] as const).map((operation) => {
    const name = operation === 'view' ? 'brief.md' : 'draft.svg'
    return { name, path: `/workspace/${name}`, language: '', operation, size: 1536 }
  })
  await show([turn('Draw', [text('Done')], { artifacts })])
  await stage.page.evaluate(() => void (window.conversation.sessionKey = 'a task'))
  const cards = () =>
    stage.page.$$eval('.artifact-slot-panel li', (all) => all.map((one) => one.textContent))
  await expect.poll(cards).toEqual(['draft.svg1.5 KB'])
  await stage.page.locator('.artifact-slot-panel button').click()
  expect(await asked()).toEqual([['ClickFile', '/workspace/draft.svg']])
})

test('a finished thought opens whatever is selected elsewhere, and stays open while its words are selected', async () => {
  const { page } = stage
  await show([turn('Draw', [thinking('One, two, Three'), text('Selected words')])])
  await page.locator('.meta-fold > button').click()
  // Selects words of the answer, outside the thought, before its header is clicked; that selection
  // must not keep the thought from opening.
  await page.evaluate(() =>
    document.getSelection()!.selectAllChildren(document.querySelector('.markdown p')!),
  )
  await page.locator('.assistant-reasoning__header').click()
  const thought = (await page.waitForSelector('.assistant-reasoning__content', { visible: true }))!
  const { x, y } = (await thought.boundingBox())!
  await page.mouse.move(x + 22, y + 10)
  await page.mouse.down()
  // Moves in several steps, so that the page sees a drag across the words and not one leap.
  await page.mouse.move(x + 200, y + 10, { steps: 4 })
  await page.mouse.up()
  expect(await page.evaluate(() => String(document.getSelection()))).toContain('Three')
  // Letting go after a drag inside one element also makes a click, which must not fold the thought
  // while its words are selected.
  expect(await thought.isVisible()).toBe(true)
})
