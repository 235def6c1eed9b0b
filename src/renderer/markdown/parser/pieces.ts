import type { MarkdownIt } from 'markdown-it'

// A long list or table is drawn by its items or rows, so that one more costs no more than itself.
const MARK = '\uE0F4'
/** Below this, drawing all of it again is cheaper than keeping track. */
const MIN_LENGTH = 4_000

/** Marks the items and rows of lists and tables that stand in nothing else. */
export function markPieces({ renderer: { rules } }: MarkdownIt): void {
  rules.list_item_open = (tokens, index, options, _env, self) =>
    (tokens[index]!.level === 1 ? MARK : '') + self.renderToken(tokens, index, options)
  rules.tr_open = (tokens, index, options, _env, self) => {
    const isRow = tokens[index]!.level === 2 && tokens[index - 1]!.type !== 'thead_open'
    return (isRow ? MARK : '') + self.renderToken(tokens, index, options)
  }
}

export const withoutPieces = (html: string): string => html.replaceAll(MARK, '')

/** The markup up to the first item or row, then each of them; all in one when there is little of it. */
export const splitPieces = (html: string): string[] =>
  html.length < MIN_LENGTH ? [withoutPieces(html)] : html.split(MARK)
