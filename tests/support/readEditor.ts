import type { Page } from 'puppeteer-core'

/** The text of a composer, with each chip as its name in brackets. */
export const readEditor = (page: Page, selector: string): Promise<string> =>
  page.$eval(selector, (area) => {
    const copy = area.cloneNode(true) as Element
    for (const chip of copy.querySelectorAll('[data-composer-chip]'))
      chip.replaceWith(`[${chip.querySelector('.composer-chip__name')!.textContent}]`)
    for (const line of copy.querySelectorAll('br:not([data-lexical-managed-linebreak])'))
      line.replaceWith('\n')
    return copy.textContent
  })
