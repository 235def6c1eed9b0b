/*
 * Finds places on a board that a mouse can really hit, and drags between them. Points are pixels
 * of the viewport, which is what both the page's geometry and the mouse use, so the results of the
 * finders can go straight to `drag`. They hold only until the board moves.
 */
import type { Page } from 'puppeteer-core'

export interface Point {
  x: number
  y: number
}

/** The mouse of somebody who works on a board. */
export function createBoardHand(page: Page) {
  const { mouse } = page
  return {
    async drag(from: Point, to: Point): Promise<void> {
      await mouse.move(from.x, from.y)
      await mouse.down()
      // Going by the middle in small steps gives the page several moves to follow instead of one
      // jump.
      await mouse.move((from.x + to.x) / 2, (from.y + to.y) / 2, { steps: 3 })
      await mouse.move(to.x, to.y, { steps: 3 })
      await mouse.up()
    },
    /** A point of each element at which nothing covers it, away from the grips at its corners. */
    pointsOf: (selector: string): Promise<Point[]> =>
      page.$$eval(selector, (all) =>
        all
          .map((one) => {
            // A card 200 wide is touched 30 from its left edge, one 40 wide at 20, its middle.
            const { left, top, width } = one.getBoundingClientRect()
            return { one, x: left + Math.min(30, width / 2), y: top + 6 }
          })
          .filter(({ one, x, y }) => one.contains(document.elementFromPoint(x, y)))
          .map(({ x, y }) => ({ x, y })),
      ),
    middlesOfLines: (): Promise<Point[]> =>
      page.$$eval('.board-line__reach', (all) =>
        all.flatMap((line) => {
          const path = line as SVGPathElement
          const { x, y } = path.getPointAtLength(path.getTotalLength() / 2)
          // The path counts in its own units, which the matrix turns into pixels of the viewport
          // under the present zoom and scroll.
          const point = new DOMPoint(x, y).matrixTransform(path.getScreenCTM()!)
          const isFree = document.elementFromPoint(point.x, point.y) === line
          return isFree ? [{ x: point.x, y: point.y }] : []
        }),
      ),
    // Drawn by chance from x 420 to 1040 and y 120 to 740, without a look at what lies there.
    freePlace: (): Point => ({ x: 420 + Math.random() * 620, y: 120 + Math.random() * 620 }),
  }
}
