import { openLength } from './keyFilter'

const START = '<think>'
const END = '</think>'

/** Some services leave what their model thinks in its text, between tags with which the answer begins. */
export function splitThoughts(text: (piece: string) => void, thought: (piece: string) => void) {
  let tell: typeof text | undefined
  let held = ''

  function flush(length = held.length): void {
    const piece = held.slice(0, length)
    held = held.slice(length)
    if (piece) (tell ?? text)(piece)
  }

  return {
    push(piece: string): void {
      held += piece
      if (!tell) {
        const beginning = held.trimStart()
        if (beginning.length < START.length && START.startsWith(beginning)) return
        tell = beginning.startsWith(START) ? thought : text
        if (tell === thought) held = beginning.slice(START.length)
      }
      if (tell === text) return flush()
      const end = held.indexOf(END)
      if (end < 0) return flush(held.length - openLength(held, END))
      flush(end)
      tell = text
      held = held.slice(END.length)
      flush()
    },
    end: () => flush(),
  }
}
