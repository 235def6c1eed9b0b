export interface Region {
  text: string
  /** A fenced block, in which nothing has a meaning. */
  isCode: boolean
  /** A formula or drawing has begun in it, whose end may still arrive. */
  isOpen?: boolean
}

const FENCE_RE = /^(?:[ \t>]|[-*+][ \t]|\d{1,9}[.)][ \t])*(`{3,}(?=[^`]*$)|~{3,})/
const HEADING_RE = /^#{1,6}[ \t]/
const BLANK_RE = /^[ \t]*\r?\n?$/

/** What goes on across empty lines, and how far at most, so that a sign that is never closed costs little. */
const SPANS: [opening: string, closing: string, length: number][] = [
  ['$$', '$$', 5_000],
  ['\\[', '\\]', 5_000],
  ['\\begin{', '\\end{', 5_000],
  ['<svg ', '</svg>', 200_000],
]

const endsFence = (line: string, fence: string) => {
  const rest = line.replace(/^[ \t>]+/, '').trimEnd()
  return rest.length >= fence.length && rest === fence[0]!.repeat(rest.length)
}

const countOf = (text: string, sign: string) => text.split(sign).length - 1

type SpanEnd = number | 'unknown' | undefined

/** Where a formula or drawing ends that the text between both places leaves open. */
function findSpanEnd(source: string, start: number, end: number): SpanEnd {
  const text = source.slice(start, end)
  for (const [opening, closing, length] of SPANS) {
    if (!text.includes(opening)) continue
    const isOpen =
      opening === closing
        ? countOf(text, opening) % 2 === 1
        : text.lastIndexOf(opening) > text.lastIndexOf(closing)
    if (!isOpen) continue
    const rest = source.slice(end, end + length)
    const position = rest.indexOf(closing)
    if (rest.slice(0, position < 0 ? length : position).includes('```')) continue
    if (position >= 0) return end + position
    if (rest.length < length) return 'unknown'
  }
}

/** Cuts a text at empty lines, at headings and around fenced blocks; joined, the pieces are the text again. */
export function splitRegions(source: string): Region[] {
  const regions: Region[] = []
  let start = 0
  let fence = ''
  const cutAt = (position: number, isOpen = false) => {
    if (position === start) return
    regions.push({ text: source.slice(start, position), isCode: fence !== '', isOpen })
    start = position
  }
  for (let line = 0; line < source.length;) {
    let end = source.indexOf('\n', line) + 1 || source.length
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
      } else if (HEADING_RE.test(text)) cutAt(line)
      else if (BLANK_RE.test(text)) {
        const spanEnd = findSpanEnd(source, start, end)
        if (typeof spanEnd === 'number') end = spanEnd
        else cutAt(end, spanEnd === 'unknown')
      }
    }
    line = end
  }
  cutAt(source.length)
  return regions
}
