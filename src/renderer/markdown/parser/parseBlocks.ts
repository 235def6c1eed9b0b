import type { MarkdownIt } from 'markdown-it'
import { SANDBOX_IMAGE_PATH_RE } from '../images/codeImages'
import { SUGGEST_HREF } from '../suggestLinks'
import { groupTokens } from './groupTokens'
import { joinOpenElements } from './joinOpenElements'
import { splitRegions } from './splitRegions'

/** The HTML of a paragraph, list, table ... that stands in no other, and what further work it asks for. */
export interface MarkdownPart {
  html: string
  hasSuggestion: boolean
  namesImage: boolean
}

export interface ParsedBlock extends MarkdownPart {
  /** Where in the text it begins, when everything from there can be read on its own. */
  start?: number
}

export const describePart = (html: string): MarkdownPart => ({
  html,
  hasSuggestion: html.includes(`href="${SUGGEST_HREF}"`),
  namesImage: html.search(SANDBOX_IMAGE_PATH_RE) >= 0,
})

const countLines = (text: string) => text.split('\n').length - 1

/** Prepares the text for the parser, and tells at which of its lines one may begin to read. */
function prepareText(source: string, prepare: (text: string) => string) {
  const offsets = new Map<number, number>()
  let text = ''
  let line = 0
  let offset = 0
  let isSettled = true
  for (const region of splitRegions(source)) {
    if (isSettled) offsets.set(line, offset)
    const prepared = region.isCode ? region.text : prepare(region.text)
    text += prepared
    line += countLines(prepared)
    offset += region.text.length
    isSettled &&= !region.isOpen
  }
  return { text, offsets }
}

/** Reads a text into the HTML of its top-level blocks. */
export function parseBlocks(
  source: string,
  parser: MarkdownIt,
  prepare: (text: string) => string,
): ParsedBlock[] {
  const { text, offsets } = prepareText(source, prepare)
  const env = {}
  const blocks = groupTokens(parser.parse(text, env)).map((tokens) => ({
    html: parser.renderer.render(tokens, parser.options, env),
    start: offsets.get(tokens[0]!.map?.[0] ?? -1),
  }))
  return joinOpenElements(blocks).map(({ html, start }) => ({ ...describePart(html), start }))
}
