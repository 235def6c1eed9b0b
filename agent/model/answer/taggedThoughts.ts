import { followCode } from './followCode'
import { openLength } from './keyFilter'

const START = '<think>'
const END = '</think>'

type Hear = (piece: string) => void

/**
 * How many answers in a row had only the last tag, by service and model: some leave out the first one, as
 * it stands at the end of what they read. One alone may have spoken of the tag.
 */
const untagged = new Map<string, number>()
const ENOUGH = 2

function speaksOfTags(text: string): boolean {
  const code = followCode()
  code.read(text)
  return text.includes(START) || code.isInCode()
}

/** Some services leave what their model thinks in its text, between tags with which the answer begins. */
export function splitThoughts(model: string, text: Hear, thought: Hear) {
  let tell: Hear | undefined
  let held = ''
  let told = ''
  let isOver = false
  let isUntagged = false
  /** It is taken for a thought though it began without a tag. */
  let isGuessed = false

  function flush(length = held.length): void {
    const piece = held.slice(0, length)
    held = held.slice(length)
    told += piece
    if (piece) (tell ?? text)(piece)
  }

  function begin(beginning: string): void {
    const isTagged = beginning.startsWith(START)
    if (isTagged) held = beginning.slice(START.length)
    isGuessed = !isTagged && (untagged.get(model) ?? 0) >= ENOUGH
    tell = isTagged || isGuessed ? thought : text
  }

  function endThought(place: number): void {
    flush(place)
    isOver = true
    // Where an answer only speaks of the tag, it mostly stands within a line.
    isUntagged = isGuessed || (tell === text && told.endsWith('\n') && !speaksOfTags(told))
    if (tell === thought || isUntagged) held = held.slice(END.length)
    tell = text
  }

  return {
    push(piece: string): void {
      held += piece
      if (!tell) {
        const beginning = held.trimStart()
        if (beginning.length < START.length && START.startsWith(beginning)) return
        begin(beginning)
      }
      const end = isOver ? -1 : held.indexOf(END)
      if (end >= 0) endThought(end)
      flush(isOver ? undefined : held.length - openLength(held, END))
    },
    /** What broke off may still have been a thought. */
    end(isWhole: boolean): void {
      flush()
      if (isUntagged) untagged.set(model, (untagged.get(model) ?? 0) + 1)
      else if (isWhole) untagged.delete(model)
      if (isWhole && isGuessed && !isOver) text(told)
    },
  }
}
