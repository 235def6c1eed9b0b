import { decoded } from '../../../shared/decoded'
import { addressesIn } from './addressesIn'
import { drawingIn } from './drawingIn'
import { readStyleReferences } from './readStyleReferences'
import { styleAttributes } from './styleAttributes'

/** What an element comes to: shapes to draw, and corners at which markers may stand. */
interface Size {
  shapes: number
  corners: number
}

const NOTHING: Size = { shapes: 0, corners: 0 }
/** Counting ends here, and with drawings that build on themselves this deep. */
const ENDLESS: Size = { shapes: 1e9, corners: 1e9 }
const MAX_DEPTH = 800

const NUMBER_RE = /\d*\.?\d+(?:e[-+]?\d+)?/gi
/** Steps of a filter that look at a shape's whole surroundings; each takes as long as many shapes. */
const SLOW_STEP_RE =
  /^fe(?:GaussianBlur|DropShadow|Turbulence|Morphology|ConvolveMatrix|.*Lighting)$/
const SLOW_STEP = 100
/** Each shape below an element takes these over from it. */
const INHERITED_RE = /^(?:fill|stroke|marker|--)/
/** What is named in these may stand at each corner. */
const CORNER_RE = /^(?:marker|--)/
/** Named by a style, these are drawn; colours that run into each other cost nothing. */
const DRAWN = 'pattern, marker, mask, clipPath, filter'

const sum = (sizes: Size[]): Size =>
  sizes.reduce(
    (total, { shapes, corners }) => ({
      shapes: Math.min(total.shapes + shapes, ENDLESS.shapes),
      corners: Math.min(total.corners + corners, ENDLESS.corners),
    }),
    NOTHING,
  )

function countCorners(element: Element): number {
  const outline = element.getAttribute('d') ?? element.getAttribute('points')
  return outline ? (outline.match(NUMBER_RE)?.length ?? 0) : 1
}

const XLINK = 'http://www.w3.org/1999/xlink'

const addressOf = (element: Element) =>
  element.getAttribute('href') ||
  element.getAttributeNS(XLINK, 'href') ||
  element.getAttribute('src') ||
  ''

/**
 * Counts the shapes of a drawing beyond those that stand in it. One that others name is drawn for each
 * of them, so that a few lines can come to billions.
 */
export function countCopies(root: ParentNode): number {
  const known = new Map<Element, Size>()
  const named = new Map<string, Element>()
  for (const element of root.querySelectorAll('[id]'))
    if (!named.has(element.id)) named.set(element.id, element)
  const styles = readStyleReferences(root)
  if (!styles) return ENDLESS.shapes
  const paintsOf = (element: Element) => [
    ...styleAttributes(element as SVGElement),
    ...(styles.get(element) ?? []),
  ]
  let depth = 0

  function sizeOf(element: Element): Size {
    const counted = known.get(element)
    if (counted) return counted
    if (depth > MAX_DEPTH) return ENDLESS
    // A shape that names itself, over others or not, isn't drawn again.
    known.set(element, NOTHING)
    depth++
    const size = measure(element)
    depth--
    known.set(element, size)
    return size
  }

  function sizeAt(address: string, kinds = '*'): Size {
    if (address.startsWith('#')) {
      const target = named.get(decoded(address.slice(1)))
      return target?.matches(kinds) ? sizeOf(target) : NOTHING
    }
    const drawing = drawingIn(address)
    return drawing ? { shapes: countShapes(drawing), corners: 1 } : NOTHING
  }

  function measure(element: Element): Size {
    const content = sum([
      {
        shapes: SLOW_STEP_RE.test(element.localName) ? SLOW_STEP : 1,
        corners: countCorners(element),
      },
      ...Array.from(element.children, sizeOf),
      element.localName === 'a' ? NOTHING : sizeAt(addressOf(element)),
    ])
    const painted = paintsOf(element).flatMap(([property, value]) =>
      addressesIn(value).map((address): Size => {
        const { shapes } = sizeAt(address, DRAWN)
        const places = CORNER_RE.test(property) ? content.corners : content.shapes
        return { shapes: shapes * (INHERITED_RE.test(property) ? places : 1), corners: 0 }
      }),
    )
    return sum([content, ...painted])
  }

  return sum(Array.from(root.children, sizeOf)).shapes - root.querySelectorAll('*').length
}

const countShapes = (drawing: Document): number =>
  drawing.querySelectorAll('*').length + countCopies(drawing)
