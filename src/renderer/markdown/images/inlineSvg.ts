/*
 * Finds the closed drawings in a text and replaces the large ones by Markdown images that carry
 * the drawing in their address. Small, sizeless or malformed ones go back into the text unchanged.
 * Finished images are kept by their source, so a text that is processed again needn't encode them
 * again.
 */
import { disarmHandlers } from '../cleaning/disarmHandlers'
import { svgAddress } from './base64'

/** A drawing that is this wide or high is no symbol inside a sentence. */
const SVG_CHART_MIN_SIZE = 200
const SVG_HEURISTIC_MIN_LENGTH = 500
const SVG_IMAGE_CACHE_LIMIT = 30

const SVG_TAG_RE = /<svg[\s>]/i
const VIEW_RE = /viewBox\s*=\s*["']\s*[-\d.]+[\s,]+[-\d.]+[\s,]+([\d.]+)[\s,]+([\d.]+)/i

const svgToImageCache = new Map<string, string>()

/**
 * The lookbehind keeps `stroke-width` from being read as `width`. A percentage counts as 1000,
 * hence as large; a missing or unreadable value counts as 0.
 */
function readSide(attributes: string, name: string): number {
  const value = new RegExp(`(?<![\\w-])${name}\\s*=\\s*["']?([^"'>\\s]*)`, 'i').exec(
    attributes,
  )?.[1]
  return value?.endsWith('%') ? 1000 : Number.parseFloat(value ?? '') || 0
}

function readSvgDimensions(svg: string): { width: number; height: number } {
  const attributes = /<svg\b([^>]*)>/i.exec(svg)?.[1]
  if (attributes === undefined) return { width: 0, height: 0 }
  const [, width = 0, height = 0] = VIEW_RE.exec(svg) ?? []
  // The larger value wins: a width of 24 with a viewBox of 0 0 800 600 gives 800 by 600, so it
  // becomes a picture.
  return {
    width: Math.max(readSide(attributes, 'width'), Number(width)),
    height: Math.max(readSide(attributes, 'height'), Number(height)),
  }
}

function shouldRenderInlineSvgAsImage(svg: string): boolean {
  if (!SVG_TAG_RE.test(svg)) return false
  const { width, height } = readSvgDimensions(svg)
  // Without any size, only long markup that also has a text element is taken for a chart.
  if (width === 0 && height === 0)
    return svg.length > SVG_HEURISTIC_MIN_LENGTH && /<text[\s>]/i.test(svg)
  return Math.max(width, height) >= SVG_CHART_MIN_SIZE
}

/**
 * An image must be well-formed XML, while markup inside a page need not be. Parsers report errors
 * as a `parsererror` element instead of throwing.
 */
function isValidSvgXml(svg: string): boolean {
  if (typeof DOMParser === 'undefined') return true
  return !new DOMParser()
    .parseFromString(disarmHandlers(svg), 'image/svg+xml')
    .querySelector('parsererror')
}

function toImageMarkdown(svg: string, transformSvg: (svg: string) => string): string {
  // The key is the drawing before `transformSvg`, so a hit skips the transformation too.
  const known = svgToImageCache.get(svg)
  if (known) return known
  if (!shouldRenderInlineSvgAsImage(svg) || !isValidSvgXml(svg)) return svg
  const image = `![svg-flowchart](${svgAddress(transformSvg(svg))})`
  if (svgToImageCache.size >= SVG_IMAGE_CACHE_LIMIT) svgToImageCache.clear()
  svgToImageCache.set(svg, image)
  return image
}

/** Large drawings in a text become pictures, which can't reach the page and open in full size. */
export function extractInlineSvgsAsImageMarkdown(
  source: string,
  transformSvg: (svg: string) => string,
): string {
  const opening = /<svg[\s>]/gi
  const closing = /<\/svg\s*>/gi
  let result = ''
  let position = 0
  for (let start = opening.exec(source); start; start = opening.exec(source)) {
    closing.lastIndex = start.index
    // With no closing tag after this start, no later start can have one either. A drawing still
    // being written thus stays as text.
    if (!closing.exec(source)) break
    const end = closing.lastIndex
    result += source.slice(position, start.index)
    result += toImageMarkdown(source.slice(start.index, end), transformSvg)
    position = opening.lastIndex = end
  }
  return result + source.slice(position)
}
