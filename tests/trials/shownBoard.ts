import type { Page } from 'puppeteer-core'

/** What a user sees of a board, whatever its cards are called. */
export const readShownBoard = (page: Page) =>
  page.evaluate(() => {
    const whole = (text: string) =>
      text.replace(/\d+\.\d+/g, (number) => String(Math.round(+number)))
    const lookOf = (node: Element) => {
      const field = node.querySelector<HTMLInputElement>('textarea, footer input')
      const text = field?.value ?? node.querySelector('p.note__text, footer, header')?.textContent
      const { style, offsetWidth } = node as HTMLElement
      return `${text?.trim()}, ${offsetWidth} wide, at ${whole(style.transform)}`
    }
    const field = document.querySelector<HTMLInputElement>('[data-test=canvas-title-field]')
    const title = document.querySelector('[data-test=canvas-title]')
    const all = (selector: string) => [...document.querySelectorAll(selector)]
    return {
      title: field?.value ?? title?.textContent?.trim(),
      cards: all('.vue-flow__node:not(.vue-flow__node-container)').map(lookOf).sort(),
      columns: all('.vue-flow__node-container').map(lookOf).sort(),
      /** By where they begin and end, side to side: pictures are as high as they are only once they are seen. */
      lines: all('.board-line')
        .map((line) => /M([\d.-]+).* ([\d.-]+),/.exec(line.getAttribute('d')!)!.slice(1))
        .map((ends) => ends.map((x) => Math.round(Number(x))).join(' to '))
        .sort(),
    }
  })

export type ShownBoard = Awaited<ReturnType<typeof readShownBoard>>
