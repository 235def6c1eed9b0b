import { disarmHandlers } from '../cleaning/disarmHandlers'
import { base64ToUtf8, svgAddress } from './base64'

/** For a drawing that names no size at all. */
const SVG_FALLBACK_SIZE = 1024
const SVG_TAG_RE = /<svg[\s>]/i
const PIXELS_RE = /^\d+(?:\.\d+)?(?:px)?$/

async function readSvg(url: string): Promise<string> {
  if (url.startsWith('data:')) return base64ToUtf8(url.split(',')[1] ?? '')
  const response = await fetch(url)
  return response.ok ? response.text() : ''
}

function sizeOfView(svg: Element): [width: number, height: number] {
  const view = (svg.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  const [, , width = 0, height = 0] = view
  return view.length === 4 && width > 0 && height > 0
    ? [width, height]
    : [SVG_FALLBACK_SIZE, SVG_FALLBACK_SIZE]
}

function readAs(type: DOMParserSupportedType, text: string): Element | null {
  const page = new DOMParser().parseFromString(text, type)
  // The browser tells of an error beside the drawing, of which it keeps the beginning.
  return page.querySelector('parsererror') ? null : page.querySelector('svg')
}

/** A drawing without a size in pixels is given one, else the browser shows it as small as it likes. */
export async function ensureSvgIntrinsicSize(url: string): Promise<string> {
  try {
    const text = disarmHandlers(await readSvg(url))
    if (!SVG_TAG_RE.test(text)) return url
    const sound = readAs('image/svg+xml', text)
    // Agents write "Q&A" as it is, which only web pages may. A server's own page is no drawing.
    const svg = sound ?? (/<html/i.test(text) ? null : readAs('text/html', text))
    if (!svg) return url
    const sides = ['width', 'height']
    const hasSize = sides.every((side) => PIXELS_RE.test((svg.getAttribute(side) ?? '').trim()))
    if (sound && hasSize) return url
    if (!hasSize)
      sizeOfView(svg).forEach((size, index) => svg.setAttribute(sides[index]!, String(size)))
    return svgAddress(new XMLSerializer().serializeToString(svg))
  } catch (error) {
    const reason = (error as Error).message
    const start = url.slice(0, 120)
    console.warn('[MdImage] ensureSvgIntrinsicSize failed, fallback to raw url:', start, reason)
    return url
  }
}

/** A drawing of the same size that shows nothing; undefined where that can't be told. */
export function emptySvg(address: string): string | undefined {
  const [, base64 = ''] = /^data:image\/svg\+xml;base64,(.*)$/.exec(address) ?? []
  try {
    const [root = ''] = /<svg\b[^>]*/i.exec(base64ToUtf8(base64)) ?? []
    // Any other attribute could make it a drawing that has to be tried itself.
    const size = root.match(/\s(?:width|height|viewBox)\s*=\s*(?:"[^"]*"|'[^']*')/gi)
    return size
      ? svgAddress(`<svg xmlns="http://www.w3.org/2000/svg"${size.join('')}></svg>`)
      : undefined
  } catch {
    // Agents cut such addresses short, and write them in ways of their own.
    return undefined
  }
}
