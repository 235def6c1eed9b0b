const START = /!\[[^\]]*\]\(data:image\/[\w.+-]+;base64,/
/** May become one with what comes next. */
const BEGINNING = /!(?:\[[^\]\n]{0,200}(?:\](?:\((?:d[^)\s]{0,40})?)?)?)?$/

/** Takes pictures out of a text that comes in pieces: as letters they would fill page and memory. */
export function catchPictures(handOn: (text: string) => void, keep: (base64: string) => void) {
  let held = ''
  /** Of a picture that is still coming. */
  let parts: string[] | undefined

  function flush(end = held.length): void {
    const text = held.slice(0, end)
    held = held.slice(end)
    if (text) handOn(text)
  }

  function push(piece: string): void {
    if (parts) {
      const end = piece.indexOf(')')
      if (end < 0) return void parts.push(piece)
      keep([...parts, piece.slice(0, end)].join(''))
      parts = undefined
      return push(piece.slice(end + 1))
    }
    held += piece
    const start = START.exec(held)
    if (!start) return flush(BEGINNING.exec(held)?.index)
    flush(start.index)
    const rest = held.slice(start[0].length)
    held = ''
    parts = []
    push(rest)
  }

  return { push, end: () => flush() }
}
