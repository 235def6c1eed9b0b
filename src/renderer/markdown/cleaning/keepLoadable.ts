import { paintedAddress } from '../../../shared/drawings/paintedAddress'
import { addressesIn } from '../drawings/styleAddresses'
import { isLoadable } from './isLoadable'

const PICTURES = 'img, image, feImage'
const ADDRESS_ATTRS = ['src', 'href', 'xlink:href']

const isOwnShape = (address: string) => address.startsWith('#')

/** Drops declarations that would load what the page may not. The browser has read them, so no spelling hides one. */
export function keepLoadableStyles(style: CSSStyleDeclaration): void {
  if (!style.cssText.includes('url(')) return
  for (const property of Array.from(style))
    if (!addressesIn(style.getPropertyValue(property)).every((address) => isLoadable(address)))
      style.removeProperty(property)
}

function mayKeep(element: Element, name: string, value: string): boolean {
  if (name === 'style') return true
  if (!ADDRESS_ATTRS.includes(name)) return addressesIn(value).every(isOwnShape)
  if (element.matches(PICTURES)) return isLoadable(value)
  return !element.matches('use') || isOwnShape(value)
}

/** Drops from an element whatever the page's policy would refuse to load. */
export function keepLoadable(element: Element): void {
  keepLoadableStyles((element as HTMLElement).style)
  for (const { name, value } of Array.from(element.attributes))
    if (!mayKeep(element, name, value)) element.removeAttribute(name)
    else if (name === 'src') element.setAttribute(name, paintedAddress(value))
}
