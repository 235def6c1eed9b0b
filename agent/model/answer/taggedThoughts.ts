import { openLength } from './keyFilter'

const START = '<think>'
const END = '</think>'

type Hear = (piece: string) => void

/** Models, by service and name, that leave out the first tag, as it stands at the end of what they read. */
const untagged = new Set<string>()

/** Some services leave what their model thinks in its text, between tags with which the answer begins. */
export function splitThoughts(model: string, text: Hear, thought: Hear) {
  let tell: Hear | undefined
  let held = ''
  let isOver = false
  /** What is taken for a thought though it began without a tag. */
  let guessed: string | undefined

  function flush(length = held.length): void {
    const piece = held.slice(0, length)
    held = held.slice(length)
    if (guessed !== undefined) guessed += piece
    if (piece) (tell ?? text)(piece)
  }

  function endThought(place: number): void {
    flush(place)
    held = held.slice(END.length)
    tell = text
    isOver = true
    guessed = undefined
  }

  return {
    push(piece: string): void {
      held += piece
      if (!tell) {
        const beginning = held.trimStart()
        if (beginning.length < START.length && START.startsWith(beginning)) return
        const isTagged = beginning.startsWith(START)
        if (isTagged) held = beginning.slice(START.length)
        else if (untagged.has(model)) guessed = ''
        tell = isTagged || guessed === '' ? thought : text
      }
      const end = isOver ? -1 : held.indexOf(END)
      // Where an answer only speaks of the tag, it stands within a line.
      const isUntagged = tell === text && end > 0 && held[end - 1] === '\n'
      if (isUntagged) untagged.add(model)
      if (isUntagged || (tell === thought && end >= 0)) endThought(end)
      const open = Math.max(...[END, `\n${END}`].map((tag) => openLength(held, tag)))
      flush(isOver ? undefined : held.length - open)
    },
    end(): void {
      flush()
      if (!guessed) return
      untagged.delete(model)
      text(guessed)
    },
  }
}
