/*
 * Checks the message composer alone on a stage page, with real keys, pastes, drops and an input
 * method. `readEditor` gives its content as one string in which chips stand in brackets ahead of
 * the text, as in `[a.png]look`, and `shows` polls for it. Tests change the composer through `set`
 * and read the events it sent from `window.composing.told`. Before each test the card, skills,
 * locale, record of events and input are put back, and the editor is clicked so that keys reach
 * it.
 */
import type { KeyInput } from 'puppeteer-core'
import { beforeEach, expect, test } from 'vitest'
import { useComposer } from '../support/composer'
import { pasteInto } from '../support/pasteInto'
import { readEditor } from '../support/readEditor'
import { useStage } from '../support/useStage'

const stage = useStage('tests/canvas/composerStage.ts')
const EDITOR = '.learning-input__editor'
const keyboard = () => stage.page.keyboard

/**
 * Properties that are not named keep their value. `beforeEach` sets just `cardifyMode` and
 * `skills`, so a test that sets `disabled` has to set it back itself. `void` keeps the assigned
 * object from being sent back to the test.
 */
const set = (props: object) =>
  stage.page.evaluate((given) => void Object.assign(window.composing.props, given), props)

const shows = (expected: string) => expect.poll(() => readEditor(stage.page, EDITOR)).toBe(expected)

/**
 * Keys go down in order and up in reverse, so modifiers are held around the last key: Control,
 * Shift, Z down, then Z, Shift, Control up.
 */
async function press(...keys: KeyInput[]): Promise<void> {
  for (const key of keys) await keyboard().down(key)
  for (const key of keys.toReversed()) await keyboard().up(key)
}

async function attach(...pictures: string[]): Promise<void> {
  await pasteInto(stage.page, { pictures }, EDITOR)
  await stage.page.waitForSelector('.send-control:enabled')
}

/**
 * `::-p-text` also matches a part of a text: "Posters" fits one of the two skills, while "Poster"
 * would fit both.
 */
async function chooseSkill(name: string): Promise<void> {
  await stage.page.locator('.learning-input__skill').click()
  await stage.page.locator(`.skill-menu [role=menuitem] ::-p-text(${name})`).click()
  await stage.page.waitForSelector('.skill-chip')
}

beforeEach(async () => {
  await set({
    cardifyMode: '',
    skills: [
      { slug: 'many', name: 'Posters', category: '其他', icon: 'no_symbol_of_this_name' },
      { slug: 'one', name: 'Poster', category: '知识库', desc: 'Just one' },
    ],
  })
  await stage.page.evaluate(() => {
    window.composing.setLocale('en-US')
    // Emptied in place, because the listeners on the stage go on pushing into this same array.
    window.composing.told.length = 0
    window.composing.handle().clearInput()
  })
  await stage.page.click(EDITOR)
})

test('text stands behind the chips, however the caret came before them', async () => {
  await attach('a.png')
  await keyboard().type('look')
  await shows('[a.png]look')
  // Control+Home asks for the very start, before the chip, yet "Now " has to land between the chip
  // and "look".
  await press('Control', 'Home')
  await keyboard().type('Now ')
  await set({ cardifyMode: 'critique' })
  await shows('[Expert review][a.png]Now look')
})

test('an input method that begins before the chips spells behind them, also while one comes', async () => {
  const composer = await useComposer(stage.page)
  await attach('a.png')
  await press('Control', 'Home')
  // The composition is still open when the card's chip arrives on the next line. It has to go on
  // behind both chips without losing its letters.
  await composer.spell('n', 'ni')
  await set({ cardifyMode: 'critique' })
  await composer.spell("ni'hao")
  await composer.choose('你好')
  await shows('[Expert review][a.png]你好')
})

test('a chip that has come since stays when text is taken back', async () => {
  await keyboard().type('look')
  await attach('a.png')
  // Undo takes back "look", which is older than the chip, and leaves the chip. Redo then has to
  // put the text behind it.
  await press('Control', 'z')
  await shows('[a.png]')
  await press('Control', 'Shift', 'Z')
  await shows('[a.png]look')
})

test('whoever comes back by a click on a chip writes on behind it', async () => {
  await attach('a.png')
  // Takes both focus and selection out of the editor, so the click on the chip's name has to bring
  // the caret back by itself.
  await stage.page.evaluate(() => {
    ;(document.activeElement as HTMLElement).blur()
    getSelection()!.collapse(document.querySelector('.learning-input__disclaimer'), 0)
  })
  await stage.page.click('.composer-chip__name')
  await keyboard().type('look')
  await shows('[a.png]look')
})

test('what was deleted with its record does not come back with the text', async () => {
  await set({ cardifyMode: 'critique' })
  await attach('a.png')
  await chooseSkill('Posters')
  await keyboard().type('look')
  await shows('[Expert review][a.png][Posters]look')
  await press('Control', 'a')
  await press('Backspace')
  await shows('')
  // Deleting everything also dropped the card, the picture and the skill. Undo brings back text
  // alone, as a chip without its record would stand for nothing.
  await press('Control', 'z')
  await shows('look')
})

test('Backspace takes one chip after the other once there is no text', async () => {
  await set({ cardifyMode: 'question' })
  await attach('a.png', 'b.png')
  await chooseSkill('Posters')
  await keyboard().type('x')
  const card = '[Question insight card]'
  // What remains behind the card after each Backspace: first "x" goes, then the skill, `b.png` and
  // `a.png`. A fifth press takes the card.
  const left = ['[a.png][b.png][Posters]', '[a.png][b.png]', '[a.png]', '']
  for (const chips of left) {
    await press('Backspace')
    await shows(card + chips)
  }
  await press('Backspace')
  await shows('')
  const told = await stage.page.evaluate(() => window.composing.told)
  // `toMatchObject` also compares the length of arrays, so exactly these two events were told. The
  // card's removal is missing because the stage answers it without recording it.
  expect(told).toMatchObject([
    ['AttachmentRemove', { name: 'b.png' }],
    ['AttachmentRemove', { name: 'a.png' }],
  ])
})

test('cells of a table are pasted as their text, in one step, though a picture comes with them', async () => {
  // Tab, indentation, empty line and `<c>` have to survive as plain text, while `\r\n` becomes
  // `\n`. The picture that comes along must not become a chip.
  const text = 'a\tb\r\n  <c>\n\nd'
  await pasteInto(stage.page, { text, pictures: ['image.png'] }, EDITOR)
  await shows('a\tb\n  <c>\n\nd')
  await press('Control', 'z')
  await shows('')
})

test('what is dropped from a web page arrives as its text', async () => {
  await keyboard().type('ab')
  // The drag is sent through the browser's protocol, as it is to come from outside the page.
  // Enter, over and drop must follow in this order, at a point inside the editor.
  const { x, y } = (await (await stage.page.$(EDITOR))!.boundingBox())!
  const client = await stage.page.createCDPSession()
  const items = [
    { mimeType: 'text/html', data: '<b style="color: red">red</b><img src="x"><p>new</p>' },
    { mimeType: 'text/plain', data: 'red\nnew' },
  ]
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await client.send('Input.dispatchDragEvent', {
      type,
      x: x + 100,
      y: y + 8,
      data: { items, dragOperationsMask: 1 },
    })
  await shows('abred\nnew')
})

test('a skill is found by keyboard, takes the place of another, and has a symbol that can be drawn', async () => {
  await chooseSkill('Posters')
  await stage.page.click('.learning-input__skill')
  // One skill has an icon name that is no symbol and the other has no icon, yet both rows must
  // show one that the font can draw.
  const symbols = await stage.page.$$eval(
    '.skill-menu button[role] > .material-symbols-rounded',
    (all) => all.map(({ textContent }) => textContent),
  )
  expect(symbols).toEqual(['auto_stories', 'extension'])
  await keyboard().type('just')
  // Waits until no row has another behind it, so that the arrow key meets the filtered list.
  // "just" finds the skill by its description "Just one".
  await stage.page.waitForFunction(
    () => !document.querySelector('.skill-menu button[role] + button'),
  )
  await press('ArrowDown')
  await press('Enter')
  await shows('[Poster]')
  // The first Enter chose the skill, this one sends. A skill alone is enough for a message, even
  // with empty text.
  await press('Enter')
  const told = await stage.page.evaluate(() => window.composing.told)
  expect(told).toMatchObject([['Send', { message: '', selectedSkill: 'one' }]])
})

test('whoever writes goes on once the message is on its way, and changes nothing meanwhile', async () => {
  await set({ cardifyMode: 'critique', disabled: true })
  await stage.page.waitForSelector(`${EDITOR}[contenteditable=false]`)
  // Had this key worked, the card would be gone from the result below, and the paste would have
  // left "early" there.
  await press('Backspace')
  await pasteInto(stage.page, { text: 'early' })
  await set({ disabled: false })
  await stage.page.waitForSelector(`${EDITOR}:not([contenteditable=false])`)
  // There is no click before the typing, so the editor must have taken the focus back by itself.
  await keyboard().type('next')
  await shows('[Expert review]next')
})

test('a card alone is no message', async () => {
  await set({ cardifyMode: 'critique' })
  await shows('[Expert review]')
  // Unlike a picture or a skill, which can be sent without any text.
  await stage.page.waitForSelector('.send-control:disabled')
})
