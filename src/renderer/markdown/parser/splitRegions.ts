export interface Region {
  text: string
  /** A fenced block, in which nothing has a meaning. */
  isCode: boolean
}

const FENCE_RE = /^(?:[ \t>]|[-*+][ \t]|\d{1,9}[.)][ \t])*(`{3,}(?=[^`]*$)|~{3,})/
const BLANK_RE = /^[ \t]*\r?\n?$/

const endsFence = (line: string, fence: string) => {
  const rest = line.replace(/^[ \t>]+/, '').trimEnd()
  return rest.length >= fence.length && rest === fence[0]!.repeat(rest.length)
}

/** Cuts a text at empty lines and around its fenced blocks; joined, the pieces are the text again. */
export function splitRegions(source: string): Region[] {
  const regions: Region[] = []
  let start = 0
  let fence = ''
  const cutAt = (position: number) => {
    if (position === start) return
    regions.push({ text: source.slice(start, position), isCode: fence !== '' })
    start = position
  }
  for (let line = 0; line < source.length;) {
    const end = source.indexOf('\n', line) + 1 || source.length
    const text = source.slice(line, end)
    if (fence) {
      if (endsFence(text, fence)) {
        cutAt(end)
        fence = ''
      }
    } else {
      const opening = FENCE_RE.exec(text)?.[1]
      if (opening) {
        cutAt(line)
        fence = opening
      } else if (BLANK_RE.test(text)) cutAt(end)
    }
    line = end
  }
  cutAt(source.length)
  return regions
}
