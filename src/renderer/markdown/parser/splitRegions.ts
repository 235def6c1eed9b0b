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
  /** The signs that opened a block, which the same ones end. */
  let fence = ''

  function cutAt(position: number, isOpen = false): void {
    if (position === start) return
    regions.push({ text: source.slice(start, position), isCode: fence !== '', isOpen })
    start = position
  }

  function readCode(line: string, end: number): void {
    if (!endsFence(line, fence)) return
    cutAt(end)
    fence = ''
  }

  /** Answers from where to read on: a formula or drawing is passed as a whole. */
  function readText(line: string, begin: number, end: number): number {
    const opening = FENCE_RE.exec(line)?.[1]
    if (opening || HEADING_RE.test(line)) cutAt(begin)
    fence = opening ?? ''
    if (!BLANK_RE.test(line)) return end
    const spanEnd = findSpanEnd(source, start, end)
    if (typeof spanEnd === 'number') return spanEnd
    cutAt(end, spanEnd === 'unknown')
    return end
  }

  for (let at = 0; at < source.length;) {
    const end = source.indexOf('\n', at) + 1 || source.length
    const line = source.slice(at, end)
    if (fence) {
      readCode(line, end)
      at = end
    } else at = readText(line, at, end)
  }
  cutAt(source.length)
  return regions
}
