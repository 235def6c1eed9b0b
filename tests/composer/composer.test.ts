/*
 * Types, spells, pastes, picks and drops things into the message composer of a running program and
 * reads back its content as one string, in which a chip appears as its file name in brackets.
 * Signing in and choosing the cloud happen once, and all tests share that page and composer, which
 * is emptied before each of them. Files and chips arrive some time after the action that brings
 * them, so most checks poll until the content or the toasts fit. The last test signs out and in
 * again, and leaves the page with the first account.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { useChat } from '../support/chat'
import { useComposer } from '../support/composer'
import type { Composer } from '../support/composer'
import { endlessDrawings } from '../support/endlessDrawings'
import { enterApplication } from '../support/enterApplication'
import { useProgram } from '../support/useProgram'

const inUse = useProgram({ signedIn: false })
let page: Page
let composer: Composer

/**
 * Polls, because a chip may appear only after the action that brought it has returned.
 */
const shows = (content: string) => expect.poll(() => composer.content()).toBe(content)
const toasts = () => page.$$eval('.toast', (all) => all.map((toast) => toast.textContent))

/**
 * Writes a real file into the home folder of the workplace, as picking and dropping go by paths. A
 * second call with the same name overwrites the first file.
 */
function file(name: string, content = 'x'): string {
  const location = path.join(inUse.workplace.home, name)
  writeFileSync(location, content)
  return location
}

beforeAll(async () => {
  page = inUse.program.page
  await enterApplication(page, inUse.workplace)
  // Whose files go to the storage.
  await useChat(() => page).chooseCloud()
  composer = await useComposer(page)
})
beforeEach(() => composer.clear())

test('an input method spells its word in peace, also beside chips and while files arrive', async () => {
  await composer.spell('n', 'ni', "ni'hao")
  // This Enter belongs to the unfinished word. If the composer took it for sending, the text
  // expected below would not come together.
  await composer.pressForInputMethod('Enter')
  await composer.paste({ pictures: ['image.png'] })
  // Waits until the send button is no longer disabled, so that the picture arrives in the middle
  // of the word and the spelling goes on after it.
  await page.waitForFunction(() => !document.querySelector('.app-prompt-input__send:disabled'))
  await composer.spell("ni'hao'a")
  await composer.choose('你好啊')
  // The word stays in front of the chip, where its spelling began, although the picture came
  // before the word was chosen.
  await shows('你好啊[image.png]')
  await composer.spell('z', 'zai')
  await composer.choose('在')
  await shows('你好啊[image.png]在')
})

test('a paste and a removed chip are steps that can be undone', async () => {
  await page.keyboard.type('Look at ')
  await composer.paste({ text: 'these\ntwo lines' })
  await composer.paste({ pictures: ['image.png'] })
  await shows('Look at these\ntwo lines[image.png]')
  await page.hover('.composer-chip')
  await page.click('.composer-chip button')
  await shows('Look at these\ntwo lines')
  // Three steps back: the removed chip returns, then the pasted picture goes, then the pasted
  // text. The typed words are a step of their own and stay.
  const steps = ['Look at these\ntwo lines[image.png]', 'Look at these\ntwo lines', 'Look at ']
  for (const step of steps) {
    await composer.press('Control+z')
    await shows(step)
  }
  // Redo brings back one step only, the pasted text without the picture.
  await composer.press('Control+Shift+Z')
  await shows('Look at these\ntwo lines')
})

test('whoever comes back by a click on a chip writes on', async () => {
  await composer.pick(file('brief.pdf'))
  await shows('[brief.pdf]')
  await page.evaluate(() => {
    ;(document.activeElement as HTMLElement).blur()
    // Moves the selection into the navigation. With the old caret still in the composer, typing
    // could work without the click having set a new one.
    getSelection()!.collapse(document.querySelector('nav'), 0)
  })
  await page.click('.composer-chip__name')
  await page.keyboard.type('look')
  await shows('[brief.pdf]look')
})

test('a picture that can not be drawn has the icon of its kind', async () => {
  // The file holds a single letter x, so no browser can draw it as a picture.
  await composer.pick(file('broken.png'))
  await shows('[broken.png]')
  await page.waitForFunction(() => {
    const icon = document.querySelector<HTMLImageElement>('.composer-chip img')!
    // The address alone would fit a broken icon too; a width above 0 shows that the browser has
    // really decoded it.
    return icon.src.startsWith('data:image/svg+xml') && icon.naturalWidth > 0
  })
})

test('a text of cells is text, though the table program copies a picture too', async () => {
  // Both kinds lie on the clipboard at once. The text wins, and no chip may appear beside it.
  await composer.paste({ text: 'a\tb', pictures: ['image.png'] })
  await shows('a\tb')
})

test('files that the storage takes come in, drawings as pictures; others are named', async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 150"/>'
  await composer.pick(file('brief.pdf'), file('old.doc'), file('logo.svg', svg))
  await shows('[brief.pdf][logo.svg]')
  // Exactly one toast is expected here, the one for old.doc. The checks further down only look for
  // theirs among the toasts, since earlier ones may still be on the page.
  await expect.poll(toasts).toEqual([expect.stringContaining('.docx')])
  // The last argument is the folder around inside.txt, which is the home folder itself, so a whole
  // folder is dropped along with two files.
  await composer.drop(file('notes.md'), file('script.sh'), path.dirname(file('inside.txt')))
  await shows('[brief.pdf][logo.svg][notes.md]')
  await expect.poll(toasts).toContainEqual(expect.stringContaining('「script.sh」'))
  await expect.poll(toasts).toContainEqual(expect.stringContaining('文件夹请先压缩'))
})

test('an attached drawing without end holds nothing up, and is named', async () => {
  const [, endless] = endlessDrawings('width="60" height="40"')[0]!
  // The drawing is picked first, so the document behind it shows that nothing waits for the
  // drawing.
  await composer.pick(file('endless.svg', endless), file('after.pdf'))
  await shows('[after.pdf]')
  await expect.poll(toasts).toContainEqual(expect.stringContaining('「endless.svg」'))
})

test('ten pictures are enough', async () => {
  // Twelve pictures in one paste: the first limit reached is ten, so two are left out and the
  // toast says why.
  await composer.paste({ pictures: Array.from({ length: 12 }, (_, index) => `${index}.png`) })
  await expect.poll(() => page.$$eval('.composer-chip', (chips) => chips.length)).toBe(10)
  await expect.poll(toasts).toContainEqual(expect.stringContaining('最多上传 10 张图片'))
})

test('a text at its greatest length keeps its end when somebody types into it', async () => {
  await composer.paste({ text: `${'x'.repeat(60_000)}` })
  await expect.poll(async () => (await composer.content()).length).toBe(50_000)
  await composer.press('Control+Home')
  // The text is full at 50,000 characters, so letters typed at its start are refused. They must
  // not push out characters at the end.
  await page.keyboard.type('abc')
  expect(await composer.content()).toBe('x'.repeat(50_000))
  // Delete makes room for one character: 49,999 are left, and the a brings the text back to
  // 50,000.
  await page.keyboard.press('Delete')
  await page.keyboard.type('a')
  expect(await composer.content()).toBe('a' + 'x'.repeat(49_999))
  // Now 49,999 characters are left, the a and 49,998 times x. The flower takes two UTF-16 units
  // and would make 50,001, so it is refused whole instead of being cut in half.
  await page.keyboard.press('Delete')
  await composer.choose('🌸')
  expect(await composer.content()).toBe('a' + 'x'.repeat(49_998))
})

test('a file name that is cut shows whole above its chip', async () => {
  const name = 'Quarterly report of the whole design department for the spring.pdf'
  await composer.pick(file(name), file('a.txt'))
  await shows(`[${name}][a.txt]`)
  const middleOf = (selector: string) =>
    page.$eval(selector, (element) => {
      const { left, width } = element.getBoundingClientRect()
      return Math.round(left + width / 2)
    })
  const chips = await page.$$('.composer-chip')
  // The tooltip stood elsewhere before, and was as wide as the other name.
  for (const chip of chips.toReversed()) await chip.hover()
  const tooltip = '.msg-attachment-chip__tooltip'
  await expect.poll(() => page.$eval(tooltip, (tip) => tip.textContent)).toBe(name)
  const distance = async () =>
    Math.abs((await middleOf(tooltip)) - (await middleOf('.composer-chip')))
  await expect.poll(distance).toBeLessThan(2)
})

test('text that a program writes into the page is taken over', async () => {
  await page.$eval('.app-prompt-input__textarea', (area) => {
    // Changes the element directly and sends one bare input event, with no keys and no caret
    // involved, so the composer has to read the text from the page.
    area.textContent = 'Dictated'
    area.dispatchEvent(new InputEvent('input', { bubbles: true }))
  })
  await page.waitForSelector('.app-prompt-input__send:enabled')
  await shows('Dictated')
})

const chosenModel = () => page.$$eval('.choice__text', (texts) => texts.at(-1)!.textContent)

/** Leaves the home page, and the account too. */
async function signOut(): Promise<void> {
  await page.evaluate(() => (location.hash = '#/events'))
  // The way out through the settings begins only after the home page has gone.
  await page.waitForFunction(() => !document.querySelector('.home'))
  await page.click('#btn-settings')
  await page.click('#user-menu-logout')
  await page.waitForSelector('.signed-out')
}

test('what is left unsent waits for its author, and the next account finds no choice', async () => {
  await page.click('[aria-label^="选择模型"]')
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await expect.poll(chosenModel).toBe('Practice Long')
  await composer.focus()
  await page.keyboard.type('A secret plan ')
  await composer.paste({ pictures: ['sketch.png'] })
  await shows('A secret plan [sketch.png]')
  await signOut()
  await enterApplication(page, inUse.workplace, '13800000002')
  // The second account sees neither the draft nor the chosen model, though the page has not been
  // loaded anew by this test.
  await shows('')
  await expect.poll(chosenModel).toBe('Practice')
  await signOut()
  await enterApplication(page, inUse.workplace)
  // The draft returns with its chips in front of the text, so the order differs from what was
  // typed.
  await shows('[sketch.png]A secret plan ')
  // Nobody took this step but the page.
  await composer.focus()
  await composer.press('Control+z')
  await shows('[sketch.png]A secret plan ')
})
