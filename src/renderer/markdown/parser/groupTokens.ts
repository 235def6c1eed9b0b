import type { Token } from 'markdown-it'

/** One group for each paragraph, list, table ... that stands in no other. */
export function groupTokens(tokens: Token[]): Token[][] {
  const groups: Token[][] = []
  let depth = 0
  for (const token of tokens) {
    if (depth === 0) groups.push([])
    groups.at(-1)!.push(token)
    depth += token.nesting
  }
  return groups
}
