import { drawOldShapes } from './drawOldShapes'

const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main'
const VML = 'urn:schemas-microsoft-com:vml'
const COMPATIBLE = 'http://schemas.openxmlformats.org/markup-compatibility/2006'
const EMU_PER_POINT = 12_700

const first = (root: Element, name: string) => root.getElementsByTagNameNS('*', name)[0]

const pointsOf = (element: Element | undefined, name: string) =>
  Math.round(Number(element?.getAttribute(name) ?? 0) / EMU_PER_POINT)

/** The colour that stands right in a shape's fill or in its outline. */
function colourIn(parent: Element | undefined): string | undefined {
  const fill = Array.from(parent?.children ?? []).find((one) => one.localName === 'solidFill')
  const value = fill && first(fill, 'srgbClr')?.getAttribute('val')
  return value && /^[\da-f]{6}$/i.test(value) ? `#${value}` : undefined
}

/** In the middle of a line on most pages, in points. */
const MIDDLE = 220

/** Text flows round a shape that doesn't stand in its line, unless it lies over the text on purpose. */
function placeOf(drawing: Element): string {
  if (drawing.firstElementChild?.localName === 'inline') return 'display: inline-block'
  const offset = (name: string) => {
    const place = first(drawing, name)
    return Math.round(
      Number((place && first(place, 'posOffset'))?.textContent ?? 0) / EMU_PER_POINT,
    )
  }
  const [left, top] = [offset('positionH'), offset('positionV')]
  // A block begins at the left edge of its line.
  if (first(drawing, 'wrapNone'))
    return `display: block; position: absolute; margin: ${top}pt 0 0 ${left}pt`
  return left > MIDDLE
    ? 'float: right; margin: 4pt 0 4pt 12pt'
    : 'float: left; margin: 4pt 12pt 4pt 0'
}

function styleOf(drawing: Element, shape: Element): string {
  const properties = first(shape, 'spPr')
  const size = (properties && first(properties, 'ext')) ?? first(drawing, 'extent')
  const [background, border] = [colourIn(properties), colourIn(first(shape, 'ln'))]
  return [
    placeOf(drawing),
    `width: ${pointsOf(size, 'cx')}pt; height: ${pointsOf(size, 'cy')}pt`,
    background && `background: ${background}`,
    border && `outline: 1px solid ${border}`,
  ]
    .filter(Boolean)
    .join('; ')
}

/** A shape as the renderer knows it, with the paragraphs that stand in the given one. */
function buildShape(drawing: Element, shape: Element): Element {
  const document = shape.ownerDocument
  const picture = document.createElementNS(WORD, 'w:pict')
  const frame = picture.appendChild(document.createElementNS(VML, 'v:shape'))
  frame.setAttribute('style', styleOf(drawing, shape))
  frame.appendChild(document.createElementNS(VML, 'v:textbox')).append(first(shape, 'txbxContent')!)
  return picture
}

/** Shapes with a text in them, which the renderer leaves out in the form that today's programs write. */
export function drawTextShapes(part: string): string {
  if (!part.includes('txbxContent')) return part
  const document = new DOMParser().parseFromString(part, 'application/xml')
  // From the innermost on, since a shape may stand in the text of another.
  for (const drawing of Array.from(document.getElementsByTagNameNS(WORD, 'drawing')).reverse()) {
    const shapes = Array.from(drawing.getElementsByTagNameNS('*', 'wsp')).filter((shape) =>
      first(shape, 'txbxContent'),
    )
    if (shapes.length === 0) continue
    const choice = drawing.parentElement
    const isChoice = choice?.namespaceURI === COMPATIBLE
    const place = isChoice ? choice.parentElement! : drawing
    place.replaceWith(...shapes.map((shape) => buildShape(drawing, shape)))
  }
  drawOldShapes(document)
  return new XMLSerializer().serializeToString(document)
}
