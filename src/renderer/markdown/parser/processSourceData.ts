import { outsideCodeSpans } from './outsideCodeSpans'
import { escapeUnknownTags } from './unknownTags'

const EMPTY_LINK_RE = /(^|[^!])\[\]\((https?:\/\/[^)]*)\)/g

/** A link without a text shows its address. */
export const fixEmptyMarkdownLinks = (text: string): string =>
  text.replace(EMPTY_LINK_RE, '$1[$2]($2)')

/** Prepares a piece of an agent's text, which holds no code block, for the parser. */
export const processSourceData = (text: string): string =>
  outsideCodeSpans(text, (prose) => escapeUnknownTags(fixEmptyMarkdownLinks(prose)))

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

export const escapeStr = (text: string): string =>
  text.replace(/[&<>"']/g, (sign) => ESCAPES[sign]!)
