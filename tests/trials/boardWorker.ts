import type { Page } from 'puppeteer-core'

interface Point {
  x: number
  y: number
}

const CARD = '.vue-flow__node'
const pick = <T>(list: T[]) => list[Math.floor(Math.random() * list.length)]

/** What a user sees of a board, whatever its cards are called. */
export const readShownBoard = (page: Page) =>
  page.evaluate((card) => {
    const lookOf = (node: Element) => {
      const field = node.querySelector('textarea')
      const text = field?.value ?? node.querySelector('p.note__text, footer')?.textContent
      return `${text?.trim()} at ${(node as HTMLElement).style.transform}`
    }
    const field = document.querySelector<HTMLInputElement>('[data-test=canvas-title-field]')
    const title = document.querySelector('[data-test=canvas-title]')
    return {
      title: field?.value ?? title?.textContent?.trim(),
      cards: [...document.querySelectorAll(card)].map(lookOf).sort(),
      lines: document.querySelectorAll('.vue-flow__edge').length,
    }
  }, CARD)

export type ShownBoard = Awaited<ReturnType<typeof readShownBoard>>

/** Works on the open board with mouse and keyboard. */
export function createBoardWorker(page: Page, picture: string) {
  const { mouse, keyboard } = page
  const click = (name: string) => page.locator(`[data-test=${name}]`).click()

  async function drag(from: Point, to: Point): Promise<void> {
    await mouse.move(from.x, from.y)
    await mouse.down()
    await mouse.move((from.x + to.x) / 2, (from.y + to.y) / 2, { steps: 3 })
    await mouse.move(to.x, to.y, { steps: 3 })
    await mouse.up()
  }

  /** A point of a card at which nothing covers it. */
  const pointsOf = (selector: string): Promise<Point[]> =>
    page.$$eval(selector, (all) =>
      all
        .map((one) => {
          const { left, top, width } = one.getBoundingClientRect()
          return { one, x: left + Math.min(6, width / 2), y: top + 6 }
        })
        .filter(({ one, x, y }) => one.contains(document.elementFromPoint(x, y)))
        .map(({ x, y }) => ({ x, y })),
    )
  const freePlace = (): Point => ({
    x: 420 + Math.random() * 700,
    y: 120 + Math.random() * 620,
  })

  const works: Record<string, (number: number) => Promise<unknown>> = {
    async 'a note'(number) {
      await click('add-note')
      await page.waitForSelector('textarea.note__text:focus')
      await keyboard.type(`note ${number}`)
      await keyboard.press('Escape')
      const [card] = (await pointsOf(CARD)).slice(-1)
      if (card) await drag(card, freePlace())
    },
    async 'a picture'() {
      await (await page.$('.tool-bar input[type=file]'))!.uploadFile(picture)
    },
    async 'a move'() {
      const card = pick(await pointsOf(CARD))
      if (card) await drag(card, freePlace())
    },
    async 'a deletion'() {
      const card = pick(await pointsOf(CARD))
      if (!card) return
      await mouse.click(card.x, card.y)
      await keyboard.press('Backspace')
    },
    async 'other words'(number) {
      const card = pick(await pointsOf(`${CARD}-note`))
      if (!card) return
      await mouse.click(card.x, card.y, { count: 2 })
      await keyboard.type(` again ${number}`)
      await keyboard.press('Escape')
    },
    async 'a line'() {
      await click('tool-line')
      const from = pick(await pointsOf(`${CARD} .vue-flow__handle-right`))
      const to = pick(await pointsOf(`${CARD} .vue-flow__handle-left`))
      if (from && to) await drag(from, to)
      await click('tool-select')
    },
    async 'a name'(number) {
      await click('canvas-title')
      await keyboard.type(`Board ${number}`)
      await keyboard.press('Enter')
    },
  }

  return async (number: number): Promise<string> => {
    const name = pick(['a note', 'a note', ...Object.keys(works)])!
    await works[name]!(number)
    return name
  }
}
