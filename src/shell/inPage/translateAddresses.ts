import type { SchemeAddresses } from './schemeAddresses'

/**
 * Lets scripts use addresses of our schemes where the browser takes only web addresses. Runs in every
 * frame before its own scripts, as text: it may use nothing from outside its body.
 */
export function translateAddresses({ carry, restore }: SchemeAddresses): void {
  const plainFetch = window.fetch
  window.fetch = (input, init) =>
    plainFetch.call(window, input instanceof Request ? input : carry(String(input)), init)

  const plainOpen = XMLHttpRequest.prototype.open as (...args: unknown[]) => void
  XMLHttpRequest.prototype.open = function (method: string, url: string | URL, ...rest: unknown[]) {
    plainOpen.call(this, method, carry(String(url)), ...rest)
  }

  const frame = HTMLIFrameElement.prototype
  const source = Object.getOwnPropertyDescriptor(frame, 'src')!
  Object.defineProperty(frame, 'src', {
    ...source,
    get(this: HTMLIFrameElement) {
      return restore(source.get!.call(this))
    },
    set(this: HTMLIFrameElement, url: string) {
      source.set!.call(this, carry(String(url)))
    },
  })
  frame.setAttribute = function (name: string, value: string) {
    const isSource = name.toLowerCase() === 'src'
    Element.prototype.setAttribute.call(this, name, isSource ? carry(String(value)) : value)
  }

  // Frames that are written as markup.
  const carryMarkup = (markup: unknown) => {
    const text = String(markup ?? '')
    return text.includes('<iframe')
      ? text.replace(
          /(<iframe\b[^>]*?\ssrc=["']?)([^"'\s>]+)/g,
          (_, before: string, url: string) => before + carry(url),
        )
      : text
  }
  for (const name of ['innerHTML', 'outerHTML'] as const) {
    const markup = Object.getOwnPropertyDescriptor(Element.prototype, name)!
    Object.defineProperty(Element.prototype, name, {
      ...markup,
      set(this: Element, text: unknown) {
        markup.set!.call(this, carryMarkup(text))
      },
    })
  }
  const plainInsert = Element.prototype.insertAdjacentHTML
  Element.prototype.insertAdjacentHTML = function (position, text) {
    plainInsert.call(this, position, carryMarkup(text))
  }
}
