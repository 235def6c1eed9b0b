/** A text that is there, or still comes in. */
export type TextParts = AsyncIterable<string> | string[]

/** Small enough to be laid out within a few milliseconds. */
const PIECE_LENGTH = 6_000

/**
 * Cuts a text that comes in parts into pieces that end with a line; only longer lines are cut within.
 * There is always a last piece, even of nothing.
 */
export async function* cutIntoPieces(parts: TextParts): AsyncGenerator<string> {
  let rest = ''
  for await (const part of parts) {
    const text = rest + part
    let start = 0
    while (text.length - start > PIECE_LENGTH) {
      const lineEnd = text.lastIndexOf('\n', start + PIECE_LENGTH - 1)
      const end = lineEnd >= start ? lineEnd + 1 : start + PIECE_LENGTH
      yield text.slice(start, end)
      start = end
    }
    rest = text.slice(start)
  }
  yield rest
}
