/*
 * Does one random piece of work on an open board per call, as a user would with mouse and
 * keyboard, and answers its name. The caller's number goes into texts, captions and picture sizes,
 * so that what one call made can be told from what another made. Places are looked up anew for
 * each work, since the one before may have moved things. A work that finds nothing to act on ends
 * quietly.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { pasteInto } from '../support/pasteInto'
import { bitmap } from './bitmap'
import { createBoardHand } from './boardHand'

const NOTE = '.vue-flow__node-note'
const PICTURE = '.vue-flow__node-image'
const CARD = `:is(${NOTE}, ${PICTURE})`
/** Some are as large as photographs. */
const HEIGHTS = [20, 200, 3_000]

/**
 * An empty list gives undefined, which the works below take as nothing to do.
 */
export const pick = <T>(list: readonly T[]) => list[Math.floor(Math.random() * list.length)]

/** Works on the open board with mouse and keyboard. */
export function createBoardWorker(page: Page, folder: string) {
  const { mouse, keyboard } = page
  const { drag, pointsOf, middlesOfLines, freePlace } = createBoardHand(page)
  const click = (name: string) => page.locator(`[data-test=${name}]`).click()

  /** A click is lost on a card that is drawn anew in that moment. */
  const opens = (field: string) => page.waitForSelector(field, { timeout: 5_000 }).catch(() => null)

  // Tries to select up to three cards and answers whether at least one is selected. Escape comes
  // first to leave a field or a selection from before, as clicks with Shift add to what is there.
  async function selectSome(): Promise<boolean> {
    await keyboard.press('Escape')
    const cards = (await pointsOf(CARD)).slice(0, 3)
    await keyboard.down('Shift')
    for (const { x, y } of cards) await mouse.click(x, y)
    await keyboard.up('Shift')
    // Of two cards that lie on one another, the second click has taken back the first.
    return (await page.$(`${CARD}.selected`)) !== null
  }

  // The keys are also the names in the reports. A new entry joins the draw at the end by itself.
  const works: Record<string, (number: number) => Promise<unknown>> = {
    async 'a note'(number) {
      await click('add-note')
      await page.waitForSelector('textarea.note__text:focus')
      await keyboard.type(`note ${number}`)
      await keyboard.press('Escape')
      // The last in the document, which need not be the note just written when that one is
      // covered.
      const [card] = (await pointsOf(NOTE)).slice(-1)
      if (card) await drag(card, freePlace())
    },
    async 'a note that is moved at once'(number) {
      await click('add-note')
      await page.waitForSelector('textarea.note__text:focus')
      await keyboard.type(`quick ${number}`)
      // Up to a second and a half passes with the field still open, so the drag meets the saving
      // of the text at different moments.
      await wait(Math.random() * 1_500)
      // By its edge, which has no text.
      const { left, top } = await page.$eval('textarea.note__text:focus', (field) =>
        field.closest('.vue-flow__node')!.getBoundingClientRect().toJSON(),
      )
      await drag({ x: left + 30, y: top + 6 }, freePlace())
      await keyboard.press('Escape')
    },
    'a pasted note': (number) => pasteInto(page, { text: `pasted ${number}` }),
    async pictures(number) {
      // Number 13 gives two files, 39 and 40 wide; number 14 gives three, 42 to 44. As the index
      // stays below 3, whole numbers that differ never share a width, and the width names the
      // file.
      const files = Array.from({ length: 1 + (number % 3) }, (_, index) => {
        const width = number * 3 + index
        const file = path.join(folder, `${width} wide.bmp`)
        writeFileSync(file, bitmap(width, pick(HEIGHTS)!))
        return file
      })
      await (await page.$('.tool-bar input[type=file]'))!.uploadFile(...files)
      // The last name in the page's text shows that the upload has been taken up; without this
      // wait the next work could come before the pictures.
      await page.waitForFunction(
        (name) => document.body.textContent.includes(name),
        {},
        path.basename(files.at(-1)!),
      )
    },
    async 'a move'() {
      const card = pick(await pointsOf(CARD))
      if (card) await drag(card, freePlace())
    },
    async 'a move of several'() {
      if (!(await selectSome())) return
      // Dragging by one selected card is meant to take the others along, so the way is short and
      // the same for all.
      const [card] = await pointsOf(`${CARD}.selected`)
      if (card) await drag(card, { x: card.x + 40, y: card.y + 30 })
      await keyboard.press('Escape')
    },
    async 'a deletion'() {
      const card = pick(await pointsOf(CARD))
      if (!card) return
      // The click selects the card, which is what Backspace then acts on.
      await mouse.click(card.x, card.y)
      await keyboard.press('Backspace')
    },
    async 'a deletion of several'() {
      if (!(await selectSome())) return
      await click('delete-selected')
      await click('delete-cards-confirm')
    },
    async 'other words'(number) {
      const card = pick(await pointsOf(`${NOTE} p.note__text`))
      if (!card) return
      await mouse.click(card.x, card.y)
      // Without the open field the words would go to the board as single keys.
      if (!(await opens('textarea.note__text:focus'))) return
      await keyboard.type(` again ${number}`)
      await keyboard.press('Escape')
    },
    async 'another caption'(number) {
      const caption = pick(await pointsOf(`${PICTURE} footer button`))
      if (!caption) return
      await mouse.click(caption.x, caption.y)
      if (!(await opens('footer input:focus'))) return
      // The caret goes to the end first, so that the new words follow the old caption.
      await keyboard.press('End')
      await keyboard.type(` again ${number}`)
      await keyboard.press('Enter')
    },
    async 'another size'() {
      const card = pick(await pointsOf(CARD))
      if (!card) return
      await mouse.click(card.x, card.y)
      // Looked up after the click, because the grips belong to a card that is selected.
      const corner = pick(await pointsOf('[data-corner]'))
      if (corner) await drag(corner, { x: corner.x + 30, y: corner.y + 20 })
      await keyboard.press('Escape')
    },
    async 'a line'() {
      await click('tool-line')
      // Right and left handles are drawn apart from each other, so both may belong to one card.
      const from = pick(await pointsOf(`${CARD} .vue-flow__handle-right`))
      const to = pick(await pointsOf(`${CARD} .vue-flow__handle-left`))
      if (from && to) await drag(from, to)
      // The tool goes back even when no line was drawn, or the drags of later works would draw
      // instead of move.
      await click('tool-select')
    },
    async 'a line less'() {
      const line = pick(await middlesOfLines())
      if (!line) return
      await mouse.click(line.x, line.y)
      await keyboard.press('Delete')
    },
    async 'a name'(number) {
      await click('canvas-title')
      await page.waitForSelector('[data-test=canvas-title-field]:focus')
      await keyboard.type(`Board ${number}`)
      await keyboard.press('Enter')
    },
    async stages() {
      await click('tool-framework')
      await click('apply-framework')
      await click('tool-select')
    },
    async 'a move of a stage'() {
      const column = pick(await pointsOf('.stage header'))
      if (column) await drag(column, { x: column.x + 25, y: column.y + 15 })
    },
  }

  return async (number: number): Promise<string> => {
    // Four names are in the list twice. With the sixteen works that makes twenty entries, so each
    // of the four comes up one time in ten and the others one in twenty.
    const name = pick([
      'a note',
      'a note that is moved at once',
      'pictures',
      'a line',
      ...Object.keys(works),
    ])!
    await works[name]!(number)
    // Also answered when the work found nothing to act on, so a name in a report says what was
    // tried.
    return name
  }
}
