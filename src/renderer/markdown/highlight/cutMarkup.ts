const TOKEN_RE = /<\/?span[^>]*>|&[^;]+;|[^<&]+/g

/**
 * Cuts a highlighter's markup at places counted in characters of its text. What is open at a cut is
 * closed before it and opened again after it, so that each piece stands for itself.
 */
export function cutMarkup(markup: string, cuts: number[]): string[] {
  const pieces: string[] = []
  const open: string[] = []
  let piece = ''
  let position = 0
  const cut = () => {
    pieces.push(piece + '</span>'.repeat(open.length))
    piece = open.join('')
  }
  for (const [token] of markup.matchAll(TOKEN_RE)) {
    if (token.startsWith('<')) {
      if (token.startsWith('</')) open.pop()
      else open.push(token)
      piece += token
      continue
    }
    const length = token.startsWith('&') ? 1 : token.length
    let start = 0
    while (pieces.length < cuts.length && cuts[pieces.length]! < position + length) {
      const end = cuts[pieces.length]! - position
      piece += token.slice(start, end)
      cut()
      start = end
    }
    piece += start > 0 ? token.slice(start) : token
    position += length
  }
  while (pieces.length < cuts.length) cut()
  return [...pieces, piece + '</span>'.repeat(open.length)]
}
