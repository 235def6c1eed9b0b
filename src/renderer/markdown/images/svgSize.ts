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

/** A drawing without a size in pixels is given one, else the browser shows it as small as it likes. */
export async function ensureSvgIntrinsicSize(url: string): Promise<string> {
  try {
    const text = disarmHandlers(await readSvg(url))
    if (!SVG_TAG_RE.test(text)) return url
    const svg = new DOMParser().parseFromString(text, 'image/svg+xml').querySelector('svg')
    if (!svg || svg.querySelector('parsererror')) return url
    const sides = ['width', 'height']
    if (sides.every((side) => PIXELS_RE.test((svg.getAttribute(side) ?? '').trim()))) return url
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
  const [root] = /<svg\b[^>]*/i.exec(base64ToUtf8(base64)) ?? []
  return root && svgAddress(`${root.replace(/\/$/, '')}></svg>`)
}
