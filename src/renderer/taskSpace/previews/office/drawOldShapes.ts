const VML = 'urn:schemas-microsoft-com:vml'
const POINTS: Record<string, number | undefined> = { in: 72, cm: 28.35, mm: 2.835, px: 0.75 }

type Style = Partial<Record<string, string>>

const styleOf = (shape: Element): Style =>
  Object.fromEntries(
    (shape.getAttribute('style') ?? '')
      .split(';')
      .map((rule) => rule.split(':').map((part) => part.trim())),
  )

function pointsOf(length = ''): number {
  const [, number = 0, unit = ''] = /^(-?[\d.]+)([a-z]*)/i.exec(length) ?? []
  return Number(number) * (POINTS[unit] ?? 1)
}

interface Place {
  left: number
  top: number
  width: number
  height: number
}

/** Where a shape stands. What is in a group is measured in units of the group's own. */
function placeOf(shape: Element): Place {
  const style = styleOf(shape)
  const own = {
    left: pointsOf(style['margin-left'] ?? style.left),
    top: pointsOf(style['margin-top'] ?? style.top),
    width: pointsOf(style.width),
    height: pointsOf(style.height),
  }
  const group = shape.parentElement
  if (group?.localName !== 'group') return own
  const outer = placeOf(group)
  const pair = (name: string) => (group.getAttribute(name) ?? '').split(',').map(Number)
  const [[width, height], [left = 0, top = 0]] = [pair('coordsize'), pair('coordorigin')]
  const [across, down] = [outer.width / (width || 1000), outer.height / (height || 1000)]
  return {
    left: outer.left + (own.left - left) * across,
    top: outer.top + (own.top - top) * down,
    width: own.width * across,
    height: own.height * down,
  }
}

/** The renderer draws the text of this kind of shape alone. */
function toShape(textBox: Element, isFloating: boolean): Element {
  const shape = textBox.parentElement!
  const { left, top, width, height } = placeOf(shape)
  const colour = (name: string) => /^#?\w+/.exec(shape.getAttribute(name) ?? '')?.[0]
  const rules = [
    isFloating && `position: absolute; margin: ${top}pt 0 0 ${left}pt`,
    `width: ${width}pt; height: ${height}pt`,
    shape.getAttribute('filled') !== 'f' && `background: ${colour('fillcolor') ?? 'white'}`,
    shape.getAttribute('stroked') !== 'f' &&
      `outline: 1px solid ${colour('strokecolor') ?? 'black'}`,
  ]
  const drawn = shape.ownerDocument.createElementNS(VML, 'v:shape')
  drawn.setAttribute('style', rules.filter(Boolean).join('; '))
  drawn.append(textBox)
  return drawn
}

/** Rectangles, ovals and groups of older documents, of which the renderer leaves out what they say. */
export function drawOldShapes(document: XMLDocument): void {
  const pictures = Array.from(document.getElementsByTagNameNS('*', 'pict'))
  for (const shape of pictures.flatMap(({ children }) => Array.from(children))) {
    if (shape.localName === 'shape') continue
    const texts = Array.from(shape.getElementsByTagNameNS(VML, 'textbox')).filter(
      (text) => text.closest('pict') === shape.parentElement,
    )
    const isFloating = styleOf(shape).position === 'absolute'
    if (texts.length > 0) shape.replaceWith(...texts.map((text) => toShape(text, isFloating)))
  }
}
