import { isPlainDrawing } from '../../../shared/drawings/isPlainDrawing'
import { svgAddress } from '../images/base64'
import { injectThemeVarsToSvg, openPaints } from '../images/svgThemeVars'
import { fetchPicture } from './fetchPicture'

const SVG = 'http://www.w3.org/2000/svg'
/** How much room a drawing takes. */
const SIZES = ['width', 'height', 'viewBox']
const SIZE_STYLES = ['width', 'height', 'max-width', 'max-height']

const writeOut = (drawing: Element) => new XMLSerializer().serializeToString(drawing)

/** Whether the page can show all drawings that markup holds without a trial. */
function isPlain(tree: Element): boolean {
  const sheets = Array.from(tree.querySelectorAll('style'), writeOut).join('')
  // They may come to columns within columns.
  if (/(?<!-)columns|column-(?:count|width)/.test(sheets)) return false
  return Array.from(tree.querySelectorAll('svg')).every((drawing) =>
    isPlainDrawing(writeOut(drawing) + sheets, true),
  )
}

/** As one drawing, whatever it holds: its parts may name each other, and follow the same rules. */
function toDrawing(tree: Element): Element {
  const [only] = tree.children
  if (tree.childElementCount === 1 && only!.localName === 'svg') return only!
  const whole = tree.ownerDocument.createElementNS(SVG, 'svg')
  const page = whole.appendChild(tree.ownerDocument.createElementNS(SVG, 'foreignObject'))
  for (const one of [whole, page]) {
    one.setAttribute('width', '760')
    one.setAttribute('height', '720')
  }
  page.append(tree.cloneNode(true))
  return whole
}

/** Takes as much room as the drawing, and shows nothing. */
function placeOf(drawing: Element): SVGElement {
  const place = document.createElementNS(SVG, 'svg')
  for (const name of SIZES)
    if (drawing.hasAttribute(name)) place.setAttribute(name, drawing.getAttribute(name)!)
  const { style } = drawing as SVGElement
  for (const name of SIZE_STYLES) place.style.setProperty(name, style.getPropertyValue(name))
  return place
}

/**
 * Shows drawings within an element, in a root of their own, where nothing of others reaches them: themselves,
 * once they were tried, or else their pixels. While they grow, only their latest state is tried, and what is
 * there stays until then.
 */
export function createDrawingPlace(host: HTMLElement) {
  const root = host.attachShadow({ mode: 'open' })
  let latest: Element | undefined
  let isBusy = false

  async function tried(tree: Element): Promise<Iterable<Node>> {
    const drawing = toDrawing(tree)
    const place = placeOf(drawing)
    if (!root.firstChild) root.append(place)
    const text = injectThemeVarsToSvg(writeOut(drawing))
    const picture = await fetchPicture(text)
    const shown = await picture.text().catch(() => '')
    if (shown === text) return tree.childNodes
    place.style.background = `url("${svgAddress(shown)}") center / contain no-repeat`
    return [place]
  }

  async function showLatest(): Promise<void> {
    isBusy = true
    for (let tree = latest; tree; tree = latest) {
      latest = undefined
      host.style.cssText = openPaints(writeOut(tree))
      root.replaceChildren(...(isPlain(tree) ? tree.childNodes : await tried(tree)))
    }
    isBusy = false
  }

  return {
    root,
    show(tree: Element): void {
      latest = tree
      if (!isBusy) void showLatest()
    },
  }
}
