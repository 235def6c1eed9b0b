import type { MarkdownIt, Token } from 'markdown-it'

type Rule = NonNullable<MarkdownIt['renderer']['rules']['th_open']>

const LONG_HEADING = 24

/** In Latin letters; others take twice the room. */
export const roomOf = (text: string): number => text.replace(/[^\x20-\x7e]/g, '  ').length

function lastNumber(tokens: Token[], index: number): number {
  const list = tokens[index]!
  let last = Number(list.attrGet('start') ?? 1) - 1
  for (let at = index + 1; tokens[at]!.level > list.level; at++)
    if (tokens[at]!.type === 'list_item_open' && tokens[at]!.level === list.level + 1) last++
  return last
}

const markWhere =
  (isLong: (tokens: Token[], index: number) => boolean): Rule =>
  (tokens, index, options, _env, self) => {
    if (isLong(tokens, index)) tokens[index]!.attrJoin('class', 'is-long')
    return self.renderToken(tokens, index, options)
  }

/** Marks what needs more room than others: lists beyond their 99th item, and headings of tables. */
export function markLong({ renderer: { rules } }: MarkdownIt): void {
  rules.ordered_list_open = markWhere((tokens, index) => lastNumber(tokens, index) > 99)
  rules.th_open = markWhere((tokens, index) => roomOf(tokens[index + 1]!.content) > LONG_HEADING)
}
