interface Size {
  width: number
  height: number
}

/** Edges between which an SVG is drawn, on its longer side. */
const MIN_EDGE = 512
const MAX_EDGE = 2048

/** A length in pixels; any other unit says nothing. */
function lengthOf(tag: string, attribute: string): number {
  const value = new RegExp(`\\s${attribute}\\s*=\\s*["']\\s*([\\d.]+)\\s*(?:px)?\\s*["']`, 'i')
  return Number(value.exec(tag)?.[1]) || 0
}

/** The size that an SVG gives itself, by its width and height or else by its view box. */
export function parseSvgSize(svg: string): Size | undefined {
  const tag = /<svg\b[^>]*/i.exec(svg)?.[0] ?? ''
  const viewBox = /\sviewBox\s*=\s*["']([^"']*)["']/i.exec(tag)?.[1] ?? ''
  const [, , boxWidth = 0, boxHeight = 0] = viewBox
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  const width = lengthOf(tag, 'width') || boxWidth
  const height = lengthOf(tag, 'height') || boxHeight
  return width > 0 && height > 0 ? { width, height } : undefined
}

/** The size at which an SVG is drawn: large enough to be read, small enough to be sent. */
export function fitSize({ width, height }: Size): Size {
  const longer = Math.max(width, height)
  const scale = Math.min(Math.max(longer, MIN_EDGE), MAX_EDGE) / longer
  return { width: Math.round(width * scale), height: Math.round(height * scale) }
}
