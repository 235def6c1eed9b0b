import type { Page } from 'puppeteer-core'

export interface Pasted {
  text?: string
  /** Names of pictures, as a screenshot tool leaves them. */
  pictures?: string[]
  /** How large each of them is, at least. */
  bytes?: number
}

/** Pastes into the element, or wherever the page has its focus. */
export const pasteInto = (page: Page, content: Pasted, selector?: string): Promise<void> =>
  page.evaluate(
    async ({ text = '', pictures = [], bytes = 0 }, place) => {
      const canvas = new OffscreenCanvas(30, 20)
      canvas.getContext('2d')
      const picture = await canvas.convertToBlob()
      const clipboardData = new DataTransfer()
      if (text) clipboardData.setData('text/plain', text)
      const parts = [picture, new Uint8Array(bytes)]
      for (const name of pictures)
        clipboardData.items.add(new File(parts, name, { type: 'image/png' }))
      const init = { clipboardData, bubbles: true, cancelable: true }
      const target = place ? document.querySelector(place) : document.activeElement
      target!.dispatchEvent(new ClipboardEvent('paste', init))
    },
    content,
    selector ?? null,
  )
