import type { Page } from 'puppeteer-core'

interface Point {
  x: number
  y: number
}

/** Finds places on the page, and drags from one to another. */
export const createPointer = (page: () => Page) => ({
  /** A part of the element's width and height from its corner; its middle when nothing else is said. */
  async pointOf(selector: string, part: Point = { x: 0.5, y: 0.5 }): Promise<Point> {
    const { x, y, width, height } = (await (await page().waitForSelector(selector))!.boundingBox())!
    return { x: x + width * part.x, y: y + height * part.y }
  },
  /** Where the board's first card stands. It is read in one step, as the card may be drawn anew at any time. */
  leftOfCard: () =>
    page().evaluate(() => {
      const card = document.querySelector('.vue-flow__node')!
      return new DOMMatrix(getComputedStyle(card).transform).m41
    }),
  async drag(from: Point, to: Point): Promise<void> {
    const { mouse } = page()
    await mouse.move(from.x, from.y)
    await mouse.down()
    await mouse.move((from.x + to.x) / 2, (from.y + to.y) / 2, { steps: 4 })
    await mouse.move(to.x, to.y, { steps: 4 })
    await mouse.up()
  },
})
