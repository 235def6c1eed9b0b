import { isLoadable } from './isLoadable'

const URL_RE = /url\(\s*["']?([^"')]*)/g
const PICTURES = 'img, image, feImage'
const PICTURE_ATTRS = ['src', 'href', 'xlink:href']

const addressesIn = (value: string) => [...value.matchAll(URL_RE)].map(([, address]) => address!)

/** Drops declarations that would load what the page may not. The browser has read them, so no spelling hides one. */
export function keepLoadableStyles(style: CSSStyleDeclaration): void {
  if (!style.cssText.includes('url(')) return
  for (const property of Array.from(style))
    if (!addressesIn(style.getPropertyValue(property)).every((address) => isLoadable(address)))
      style.removeProperty(property)
}

/** Drops from an element whatever the page's policy would refuse to load. */
export function keepLoadable(element: Element): void {
  keepLoadableStyles((element as HTMLElement).style)
  for (const { name, value } of Array.from(element.attributes)) {
    const isPicture = PICTURE_ATTRS.includes(name) && element.matches(PICTURES)
    const isForeignShape =
      name !== 'style' && !addressesIn(value).every((url) => url.startsWith('#'))
    if (isForeignShape || (isPicture && !isLoadable(value))) element.removeAttribute(name)
  }
}
