import { isPlainDrawing } from '../../../shared/drawings/isPlainDrawing'
import { paintedAddress } from '../../../shared/drawings/paintedAddress'
import { svgAddress } from '../images/base64'
import { injectThemeVarsToSvg } from '../images/svgThemeVars'

const SVG = 'http://www.w3.org/2000/svg'
/** What a drawing may show around its own place, in pixels. */
const MARGIN = 100
/** What a drawing takes from its place. */
const INHERITED = ['color', 'fill', 'font-family', 'font-size', 'font-weight']
/** The picture shows them already. */
const PAINTED = ['filter', 'mask', 'clip-path', 'opacity', 'transform', 'animation']

const writeOut = (drawing: Element) => new XMLSerializer().serializeToString(drawing)

function withStyles(drawing: Element, styles = ''): SVGSVGElement {
  const copy = drawing.cloneNode(true) as SVGSVGElement
  if (!styles) return copy
  const sheet = copy.ownerDocument.createElementNS(SVG, 'style')
  sheet.textContent = styles
  copy.prepend(sheet)
  return copy
}

/**
 * Whether the page can paint a drawing itself.
 * @param styles rules that it follows, though they stand elsewhere
 */
export function isPlain(drawing: Element, styles?: string, mayMove = false): boolean {
  const copy = withStyles(drawing, styles)
  // Pages inside a drawing are laid out and painted like the one around it.
  for (const page of copy.querySelectorAll('foreignObject')) page.remove()
  return isPlainDrawing(writeOut(copy), mayMove)
}

function setAttributes(element: Element, attributes: Record<string, string | number>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, `${value}`)
}

/** Shows the picture of a drawing in an empty one, which has its place on the page by now. */
function showPicture(
  frame: SVGSVGElement,
  drawing: SVGSVGElement,
  { width, height }: DOMRectReadOnly,
): void {
  const style = getComputedStyle(frame)
  const margin = style.overflow === 'visible' ? MARGIN : 0
  const size = { width: width + 2 * margin, height: height + 2 * margin }
  const whole = document.createElementNS(SVG, 'svg')
  setAttributes(whole, size)
  for (const name of INHERITED) whole.setAttribute(name, style.getPropertyValue(name))
  setAttributes(drawing, { x: margin, y: margin, width, height })
  // Rules of its own may give it another size on the page.
  for (const [name, value] of Object.entries({ width, height }))
    drawing.style.setProperty(name, `${value}px`, 'important')
  whole.append(drawing)
  const picture = document.createElementNS(SVG, 'image')
  const href = paintedAddress(svgAddress(injectThemeVarsToSvg(writeOut(whole))))
  setAttributes(picture, { x: -margin, y: -margin, ...size, href })
  setAttributes(frame, { viewBox: `0 0 ${width} ${height}` })
  frame.replaceChildren(picture)
}

/** Takes a drawing's place, and shows its picture there. */
export function createFrame(drawing: Element, styles?: string): SVGSVGElement {
  const frame = drawing.cloneNode(false) as SVGSVGElement
  for (const name of PAINTED) {
    frame.removeAttribute(name)
    frame.style.setProperty(name, 'initial', 'important')
  }
  // The words of a diagram, for whoever doesn't see them.
  const words = Array.from(drawing.querySelectorAll('text, foreignObject'), (one) =>
    one.textContent?.trim(),
  )
  frame.setAttribute('role', 'img')
  if (!frame.hasAttribute('aria-label')) frame.setAttribute('aria-label', words.join(' '))
  const observer = new ResizeObserver(([entry]) => {
    observer.disconnect()
    showPicture(frame, withStyles(drawing, styles), entry!.contentRect)
  })
  observer.observe(frame)
  return frame
}
