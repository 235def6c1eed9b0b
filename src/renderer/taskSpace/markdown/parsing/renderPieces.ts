import { groupTokens } from '../../../markdown/parser/groupTokens'
import { joinOpenElements } from '../../../markdown/parser/joinOpenElements'
import { createParser } from './createParser'
import { protectMath } from './protectMath'

/** Small enough to be read and laid out within a frame. */
const PIECE_LENGTH = 6_000

/**
 * The markup of a Markdown text, not yet cleaned, cut between its paragraphs, lists, tables ...
 * A long text takes a while, so a worker may do it: nothing here needs the page.
 */
export function renderPieces(source: string): string[] {
  const { text, restoreMath } = protectMath(source)
  const parser = createParser(restoreMath)
  const env = {}
  const blocks = groupTokens(parser.parse(text, env)).map((tokens) => ({
    html: restoreMath(parser.renderer.render(tokens, parser.options, env)),
  }))
  const pieces = ['']
  for (const { html } of joinOpenElements(blocks, Infinity)) {
    if (pieces.at(-1)!.length > PIECE_LENGTH) pieces.push('')
    pieces.push(pieces.pop()! + html)
  }
  return pieces
}
