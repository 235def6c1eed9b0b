import { paintedAddress } from '../../../shared/drawings/paintedAddress'

/** In a form that takes no more room for addresses that hold whole photographs. */
const URL_RE =
  /url\(\s*(?:"([^"\\]*(?:\\.[^"\\]*)*)"|'([^'\\]*(?:\\.[^'\\]*)*)'|([^"')\s]*))\s*\)/gi

const addressOf = ([, double, single, bare]: string[]) =>
  (double ?? single ?? bare ?? '').replace(/\\(.)/gs, '$1')

/** The addresses that the value of a style names, as the browser writes it or as it stands in a file. */
export const addressesIn = (value: string): string[] =>
  Array.from(value.matchAll(URL_RE), addressOf)

const withPaintedAddresses = (styles: string): string =>
  styles.replace(URL_RE, (...found: string[]) => {
    const address = addressOf(found)
    const painted = paintedAddress(address)
    return painted === address ? found[0]! : `url("${painted}")`
  })

/** Styles that may have an address, however it is written there. */
const ADDRESSED = '[style*="url(" i], [style*="image-set" i], [style*="\\\\"]'

/** Lets styles show the pictures of drawings that could hold up the window. */
export function paintStyles(tree: HTMLElement): void {
  for (const { style } of tree.querySelectorAll<HTMLElement>(ADDRESSED))
    style.cssText = withPaintedAddresses(style.cssText)
  for (const sheet of tree.querySelectorAll('style'))
    sheet.textContent = withPaintedAddresses(sheet.textContent ?? '')
}
