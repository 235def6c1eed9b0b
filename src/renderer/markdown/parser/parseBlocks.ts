import type { MarkdownIt, Token } from 'markdown-it'
import { splitRegions } from './splitRegions'

export interface ParsedBlock {
  html: string
  /** Where in the text it begins, when everything from there can be read on its own. */
  start?: number
}

const countLines = (text: string) => text.split('\n').length - 1

/** One group for each paragraph, list, table ... that stands in no other. */
function groupTokens(tokens: Token[]): Token[][] {
  const groups: Token[][] = []
  let depth = 0
  for (const token of tokens) {
    if (depth === 0) groups.push([])
    groups.at(-1)!.push(token)
    depth += token.nesting
  }
  return groups
}

/** Reads a text into the HTML of its top-level blocks. */
export function parseBlocks(
  source: string,
  parser: MarkdownIt,
  prepare: (text: string) => string,
): ParsedBlock[] {
  const offsets = new Map<number, number>()
  let text = ''
  let line = 0
  let offset = 0
  for (const region of splitRegions(source)) {
    offsets.set(line, offset)
    const prepared = region.isCode ? region.text : prepare(region.text)
    text += prepared
    line += countLines(prepared)
    offset += region.text.length
  }
  const env = {}
  return groupTokens(parser.parse(text, env)).map((tokens) => ({
    html: parser.renderer.render(tokens, parser.options, env),
    start: offsets.get(tokens[0]!.map?.[0] ?? -1),
  }))
}
