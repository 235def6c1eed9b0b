/*
 * Filters rendered markup through a list of allowed tags. Allowed tags are rebuilt from the
 * attributes that buildSafeAttrHtml accepts; the others are left to the library, which removes
 * some with their content and escapes the rest.
 */
import { FilterXSS, parseAttr } from 'xss'
import { buildSafeAttrHtml, MD_ALLOWED_TAGS } from './attributePolicy'

const REMOVED_WITH_CONTENT = ['script', 'style', 'iframe', 'object', 'embed', 'noscript']
const IN_PAGE_RE = /^href="\s*#/
const CHECK_BOX_RE = /\stype\s*=\s*["']?\s*checkbox\b/i

/** Links lead out of the window, never the window away. */
const leaveWindow = (attributes: string[]) =>
  attributes.some((text) => text.startsWith('href=') && !IN_PAGE_RE.test(text))
    ? ['target="_blank"', 'rel="noopener"']
    : []

function rebuildTag(tag: string, html: string): string {
  if (tag === 'input' && !CHECK_BOX_RE.test(html)) return ''
  // The attribute policy doesn't accept a type on inputs, so it is written back here.
  const attributes: string[] = tag === 'input' ? ['type="checkbox"'] : []
  parseAttr(html.replace(/^<\s*[\w-]+|\/?>$/g, ''), (name, value) => {
    const attribute = buildSafeAttrHtml(tag, name, value)
    if (attribute) attributes.push(attribute)
    return ''
  })
  // Looks at the rebuilt attributes, so a link whose address was refused gets no target.
  if (tag === 'a') attributes.push(...leaveWindow(attributes))
  return `<${[tag, ...attributes].join(' ')}>`
}

/**
 * The attribute lists are empty because onTag writes the allowed tags itself.
 */
const markdownXssFilter = new FilterXSS({
  whiteList: Object.fromEntries(MD_ALLOWED_TAGS.map((tag) => [tag, []])),
  stripIgnoreTagBody: REMOVED_WITH_CONTENT,
  css: false,
  onTag(tag, html, { isWhite, isClosing }) {
    if (!isWhite) return undefined
    if (isClosing) return tag === 'input' ? '' : `</${tag}>`
    return rebuildTag(tag, html)
  },
})

/** Leaves nothing in the markup that runs, frames or sends. */
export const sanitizeRenderedHtml = (html: string): string => markdownXssFilter.process(html)
