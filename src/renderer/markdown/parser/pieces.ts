import type { MarkdownIt, Token } from 'markdown-it'

// A long paragraph, list or table is drawn by its runs of text, items or rows, so that one more costs
// no more than itself.
const MARK = '\uE0F4'
/** Below this, drawing all of it again is cheaper than keeping track. */
const MIN_LENGTH = 4_000
const RUN_LENGTH = 1_000

type CoreRule = Parameters<MarkdownIt['core']['ruler']['push']>[1]
type TokenType = Parameters<CoreRule>[0]['Token']

/** Only between what stands in nothing else; raw tags could reach across. */
function markRuns(children: Token[], TextToken: TokenType): Token[] {
  if (children.some(({ type }) => type === 'html_inline')) return children
  let length = RUN_LENGTH
  return children.flatMap((token) => {
    const isCut = length >= RUN_LENGTH && token.level === 0 && token.nesting >= 0
    length = (isCut ? 0 : length) + token.content.length
    if (!isCut) return [token]
    const mark = new TextToken('text', '', 0)
    mark.content = MARK
    return [mark, token]
  })
}

const markParagraphs: CoreRule = ({ tokens, Token: TextToken }) => {
  for (const [index, { type, content, children }] of tokens.entries()) {
    const opening = tokens[index - 1]
    const isLong = type === 'inline' && content.length >= MIN_LENGTH
    if (!isLong || opening?.type !== 'paragraph_open' || opening.level > 0) continue
    tokens[index]!.children = markRuns(children ?? [], TextToken)
  }
}

/** Marks the runs, items and rows of paragraphs, lists and tables that stand in nothing else. */
export function markPieces({ core, renderer: { rules } }: MarkdownIt): void {
  core.ruler.push('pieces', markParagraphs)
  // Read on its own, the last run of a paragraph would begin another one with this tag.
  rules.paragraph_close = (tokens, index, options, _env, self) =>
    tokens[index - 1]?.children?.[0]?.content === MARK
      ? '\n'
      : self.renderToken(tokens, index, options)
  rules.list_item_open = (tokens, index, options, _env, self) =>
    (tokens[index]!.level === 1 ? MARK : '') + self.renderToken(tokens, index, options)
  rules.tr_open = (tokens, index, options, _env, self) => {
    const isRow = tokens[index]!.level === 2 && tokens[index - 1]!.type !== 'thead_open'
    return (isRow ? MARK : '') + self.renderToken(tokens, index, options)
  }
}

export const withoutPieces = (html: string): string => html.replaceAll(MARK, '')

/** The markup up to the first run, item or row, then each of them; all in one when there is little of it. */
export const splitPieces = (html: string): string[] =>
  html.length < MIN_LENGTH ? [withoutPieces(html)] : html.split(MARK)
