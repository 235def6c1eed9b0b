/** Shorter ones are placeholders such as "none", which may stand in any answer. */
const SHORTEST_KEY = 8
const LONGEST_REASON = 500

const withoutKey = (text: string, key: string) =>
  key.length < SHORTEST_KEY ? text : text.replaceAll(key, '***')

/** Services like to repeat the key that they refuse. It goes before the text is cut, or a part would stay. */
export const reasonWithoutKey = (text: string, key: string) =>
  withoutKey(text, key).slice(0, LONGEST_REASON)

/** How much of the end of a text may be the beginning of a word that goes on. */
export function openLength(text: string, word: string): number {
  for (let length = Math.min(word.length - 1, text.length); length > 0; length--)
    if (text.endsWith(word.slice(0, length))) return length
  return 0
}

/** Takes the key out of a text that comes in pieces, and holds back what may be its beginning. */
export function createKeyFilter(key: string, handOn: (text: string) => void) {
  const secret = key.length < SHORTEST_KEY ? '' : key
  let held = ''
  function flush(end: number): void {
    const text = held.slice(0, end)
    held = held.slice(end)
    if (text) handOn(text)
  }
  return {
    push(piece: string): void {
      held = withoutKey(held + piece, secret)
      flush(held.length - openLength(held, secret))
    },
    end: () => flush(held.length),
  }
}
