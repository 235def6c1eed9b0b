import { escapeAttrValue, FilterXSS, getDefaultWhiteList } from 'xss'
import type { IFilterXSSOptions } from 'xss'

const words = (text: string) => text.trim().split(/\s+/)

const svgTags = words(`
  svg g defs symbol use clipPath mask pattern rect circle ellipse line polyline polygon path
  text tspan textPath linearGradient radialGradient stop filter feGaussianBlur feOffset
  feBlend feMerge feMergeNode feColorMatrix feFlood feComposite feDropShadow animate
  animateTransform image foreignObject marker title desc
`)

const svgCommonAttrs = words(`
  id class style xmlns xmlns:xlink viewBox width height preserveAspectRatio fill stroke
  stroke-width stroke-linecap stroke-linejoin stroke-dasharray stroke-dashoffset
  stroke-opacity fill-opacity opacity transform d x y x1 y1 x2 y2 cx cy r rx ry dx dy points
  offset stop-color stop-opacity gradientUnits gradientTransform patternUnits
  patternTransform clip-path clip-rule fill-rule font-family font-size font-weight
  font-style text-anchor dominant-baseline alignment-baseline letter-spacing word-spacing
  text-decoration filter marker-start marker-mid marker-end color overflow visibility
  display stdDeviation in in2 result mode values type xlink:href href refX refY markerWidth
  markerHeight orient maskUnits maskContentUnits clipPathUnits
`)

/** What markup an agent's text may hold: the attributes of each element. */
export const myWhiteList: Record<string, string[]> = {
  ...(getDefaultWhiteList() as Record<string, string[]>),
  a: ['href', 'title', 'target'],
  ...Object.fromEntries(svgTags.map((tag) => [tag, svgCommonAttrs])),
}

const EVENT_ATTR_RE = /^on/i
const FREE_TAGS = ['div', 'span', 'strong', 'p', 'mark']
/** Kept as they stand, without the filter's look at their value. */
const KEPT_ATTRS: Record<string, string[]> = {
  a: words('rel data-link-url'),
  img: words('alt data-value'),
  video: words('rel webkit-playsinline title size format'),
  audio: words('controls controlslist id speed title size format data-duration-ms'),
}

const isKept = (tag: string, name: string) =>
  !EVENT_ATTR_RE.test(name) &&
  (FREE_TAGS.includes(tag) ||
    name === 'class' ||
    name === 'style' ||
    (KEPT_ATTRS[tag]?.includes(name) ?? false))

const xssHtmlOptions: IFilterXSSOptions = {
  css: false,
  whiteList: myWhiteList,
  onTagAttr: (tag, name, value) =>
    isKept(tag, name) ? `${name}="${escapeAttrValue(value)}"` : undefined,
}

const filter = new FilterXSS(xssHtmlOptions)

/** Other elements show as the text that they are. */
export const applyChatPolicy = (html: string): string => filter.process(html)

const tagNames = new Set(Object.keys(myWhiteList).map((tag) => tag.toLowerCase()))
export const isChatTag = (name: string): boolean => tagNames.has(name.toLowerCase())
