/*
 * Finds out which texts of a chart can be read, although a canvas keeps only pixels. watchCharts
 * must run before the chart is drawn: it wraps two canvas methods so that each text is noted with
 * its colour and box. readChart then judges those notes together with the pixels.
 */
import type { Page } from 'puppeteer-core'

interface Written {
  text: string
  colour: string | CanvasGradient | CanvasPattern
  canvas: HTMLCanvasElement
  box: { left: number; top: number; right: number; bottom: number }
}

declare global {
  interface Window {
    /** What stands on the canvas that was drawn last. */
    written: Written[]
  }
}

/** Has the page remember where charts write what. */
export const watchCharts = (page: Page): Promise<void> =>
  page.evaluate(() => {
    window.written = []
    const { clearRect, fillText } = CanvasRenderingContext2D.prototype
    // Clearing is taken as the start of a new drawing, so texts of an earlier one or of an
    // animation's last frame don't count.
    CanvasRenderingContext2D.prototype.clearRect = function (...area) {
      window.written = []
      clearRect.apply(this, area)
    }
    CanvasRenderingContext2D.prototype.fillText = function (text, x, y) {
      const size = this.measureText(text)
      // The left extent and the ascent count away from the starting point, hence the minus signs.
      // The corners pass through the current transform, so turned text gets the upright box around
      // all four.
      const corners = [-size.actualBoundingBoxLeft, size.actualBoundingBoxRight].flatMap((across) =>
        [-size.actualBoundingBoxAscent, size.actualBoundingBoxDescent].map((down) =>
          this.getTransform().transformPoint({ x: x + across, y: y + down }),
        ),
      )
      const [xs, ys] = [corners.map((corner) => corner.x), corners.map((corner) => corner.y)]
      const box = {
        left: Math.min(...xs),
        top: Math.min(...ys),
        right: Math.max(...xs),
        bottom: Math.max(...ys),
      }
      window.written.push({ text, colour: this.fillStyle, canvas: this.canvas, box })
      fillText.call(this, text, x, y)
    }
  })

/** The texts of a chart that can be read: whole ones, clear of others, and white ones only on a colour. */
export const readChart = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const { written } = window
    const isIn = (x: number, y: number, { left, top, right, bottom }: Written['box']) =>
      x > left && x < right && y > top && y < bottom
    return written
      .filter(({ colour, canvas, box }) => {
        const { left, top, right, bottom } = box
        const isWhole = left >= 0 && top >= 0 && right <= canvas.width && bottom <= canvas.height
        const [x, y] = [(left + right) / 2, (top + bottom) / 2]
        // A text is hidden when its centre lies in the box of another. Its own box is told apart
        // by identity.
        const isClear = written.every((other) => other.box === box || !isIn(x, y, other.box))
        // Takes the opacity of a pixel two to the left of the text, at half its height. It is 0
        // where nothing was painted, and white text there is not readable.
        const [, , , ground] = canvas.getContext('2d')!.getImageData(left - 2, y, 1, 1).data
        return isWhole && isClear && (colour !== '#ffffff' || ground)
      })
      .map(({ text }) => text)
  })
