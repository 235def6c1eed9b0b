import { followCode } from '../followCode'

/** A photograph. Drawings are text, and stay where they stand. */
const START = /!\[[^[\]\n]{0,1000}\]\(data:image\/(?!svg)[\w.+-]{1,40};base64,/i
/** May become one with what comes next. */
const BEGINNING = /!(?:\[[^[\]\n]{0,1000}(?:\](?:\((?:d[^)\s]{0,60})?)?)?)?$/i

/** Takes photographs out of a text that comes in pieces: as letters they would fill page and memory. */
export function catchPictures(handOn: (text: string) => void, keep: (base64: string) => void) {
  const code = followCode()
  let held = ''
  /** Of a picture that is still coming. */
  let parts: string[] | undefined

  function flush(end = held.length): void {
    const text = held.slice(0, end)
    held = held.slice(end)
    code.read(text)
    if (text) handOn(text)
  }

  /** False when it goes on in the next piece. */
  function endPicture(begun: string[]): boolean {
    const end = held.indexOf(')')
    begun.push(end < 0 ? held : held.slice(0, end))
    held = end < 0 ? '' : held.slice(end + 1)
    if (end < 0) return false
    keep(begun.join(''))
    parts = undefined
    return true
  }

  return {
    push(piece: string): void {
      held += piece
      while (!parts || endPicture(parts)) {
        const start = START.exec(held)
        if (!start) return flush(BEGINNING.exec(held)?.index)
        flush(start.index)
        // Whoever is shown how to write a picture needs it as it is written.
        if (code.isInCode()) flush(start[0].length)
        else {
          held = held.slice(start[0].length)
          parts = []
        }
      }
    },
    end: () => flush(),
  }
}
