import { paintedAddress } from '../../../shared/drawings/paintedAddress'
import { addressesIn } from '../drawings/styleAddresses'
import { isLoadable } from './isLoadable'

const PICTURES = 'img, image, feImage'
const ADDRESS_ATTRS = ['src', 'href', 'xlink:href']

const isOwnShape = (address: string) => address.startsWith('#')

/**
 * The browser reads styles, so no spelling hides an address. Only variables, and what takes them, stay as they
 * were written: there an escape could spell `url`, and a set of pictures needs no `url`.
 */
function isUnread(property: string, value: string): boolean {
  const hasVariable = property.startsWith('--') || /var\(/i.test(value)
  return /\\.*\(/s.test(value) || (hasVariable && /image-set/i.test(value))
}

/** Drops declarations that would load what the page may not, or that hide it. */
export function keepLoadableStyles(style: CSSStyleDeclaration): void {
  if (!/url\(|image-set|\\/i.test(style.cssText)) return
  for (const property of Array.from(style)) {
    // A part of a shorthand with a variable has no value of its own.
    const value = style.getPropertyValue(property) || style.cssText
    const isLoaded = addressesIn(value).every((address) => isLoadable(address))
    if (!isLoaded || isUnread(property, value)) style.removeProperty(property)
  }
}

function mayKeep(element: Element, name: string, value: string): boolean {
  if (name === 'style') return true
  if (!ADDRESS_ATTRS.includes(name)) return addressesIn(value).every(isOwnShape)
  if (element.matches(PICTURES)) return isLoadable(value)
  return !element.matches('use') || isOwnShape(value)
}

const hasColumns = ({ style }: HTMLElement): boolean =>
  Boolean(style.columns || style.columnCount || style.columnWidth)

const isInColumns = ({ parentElement: above }: Element): boolean =>
  above !== null && (hasColumns(above) || isInColumns(above))

/** Drops from an element whatever the page's policy would refuse to load, and columns within columns. */
export function keepLoadable(element: Element): void {
  const { style } = element as HTMLElement
  keepLoadableStyles(style)
  // Each level takes the browser twice as long.
  if (hasColumns(element as HTMLElement) && isInColumns(element)) style.removeProperty('columns')
  for (const { name, value } of Array.from(element.attributes))
    if (!mayKeep(element, name, value)) element.removeAttribute(name)
    else if (name === 'src') element.setAttribute(name, paintedAddress(value))
}
