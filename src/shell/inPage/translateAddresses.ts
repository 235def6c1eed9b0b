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

  // Of a film the browser asks for ever more parts, which it refuses to join at any other address.
  for (const { prototype } of [HTMLIFrameElement, HTMLMediaElement, HTMLSourceElement]) {
    const source = Object.getOwnPropertyDescriptor(prototype, 'src')!
    Object.defineProperty(prototype, 'src', {
      ...source,
      get(this: HTMLElement) {
        return restore(source.get!.call(this))
      },
      set(this: HTMLElement, url: string) {
        source.set!.call(this, carry(String(url)))
      },
    })
    prototype.setAttribute = function (name: string, value: string) {
      const isSource = name.toLowerCase() === 'src'
      Element.prototype.setAttribute.call(this, name, isSource ? carry(String(value)) : value)
    }
  }

  // Elements that are written as markup.
  const carryMarkup = (markup: unknown) =>
    String(markup ?? '').replace(
      /(<(?:iframe|video|audio|source)\b[^>]{0,2000}?\ssrc=["']?)([^"'\s>]+)/g,
      (_, before: string, url: string) => before + carry(url),
    )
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
