const CONTAINER_RE =
  /<(\/?)(?:details|div|section|article|aside|center|figure|table|ul|ol|blockquote)\b/gi
/** An element that is never closed ends here, so that a long text is not one block. */
const MAX_LENGTH = 20_000

interface OpenBlock {
  html: string
  start?: number
}

const countOpen = (html: string) =>
  [...html.matchAll(CONTAINER_RE)].reduce((open, [, slash]) => open + (slash ? -1 : 1), 0)

/** Markdown between raw tags, as in a part that folds, belongs to the block that opened them. */
export function joinOpenElements(blocks: OpenBlock[], maxLength = MAX_LENGTH): OpenBlock[] {
  const joined: OpenBlock[] = []
  let open = 0
  for (const block of blocks) {
    const last = joined.at(-1)
    const isInside = open > 0 && last && last.html.length < maxLength
    if (isInside) last.html += block.html
    else joined.push({ ...block })
    open = Math.max(0, (isInside ? open : 0) + countOpen(block.html))
  }
  return joined
}
