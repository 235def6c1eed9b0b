import { beginsNext } from './beginsNext'
import { isTexFormula } from './isTexFormula'

// The typesetter takes whatever stands between dollar signs for a formula. What rather is money waits behind
// a placeholder meanwhile. All text here is escaped for HTML.

const DISPLAYED_RE = /(\$\$[\s\S]*?\$\$)/
const BRACKET_RE = /\\\[([\s\S]*?)\\\]/g
/** A dollar sign behind a backslash is text. */
const SIGN_RE = /\\.|\$/gs
const SPAN_RE = /\$((?:\\.|[^$\\])+)\$/sy
/** From the sign behind one amount to that behind the next: "100$ - 200$". */
const BETWEEN_AMOUNTS_RE = /^(?:[^\w\\$]|&[lg]t;)*\d[\d.,]*$/

export interface ExtractedSpans {
  transformed: string
  /** The span at index n stands behind the placeholder with the number n. */
  extracted: string[]
}

interface Span {
  end: number
  meaning: 'formula' | 'text' | 'nothing'
}

/** What a dollar sign and the next one after it enclose. */
function readSpan(text: string, start: number): Span | undefined {
  SPAN_RE.lastIndex = start
  const content = SPAN_RE.exec(text)?.[1]
  if (content === undefined) return undefined
  const end = start + content.length + 2
  if (!content.trim()) return { end, meaning: 'nothing' }
  const isText =
    beginsNext(text, end - 1) ||
    (/\d/.test(text.charAt(start - 1)) && BETWEEN_AMOUNTS_RE.test(content))
  return { end, meaning: !isText && isTexFormula(content) ? 'formula' : 'text' }
}

/** The sign that ends a text may begin a formula: "$5, and $x$". */
function setTextsAside(text: string, setAside: (span: string) => string): string {
  const sign = new RegExp(SIGN_RE)
  let result = ''
  let position = 0
  for (let match = sign.exec(text); match; match = sign.exec(text)) {
    if (match[0] !== '$') continue
    const start = match.index
    const span = readSpan(text, start) ?? { end: start + 1, meaning: 'text' }
    sign.lastIndex = span.end
    if (span.meaning !== 'text') continue
    const last = span.end - 1
    if (last > start && readSpan(text, last)?.meaning === 'formula') sign.lastIndex = last
    result += text.slice(position, start) + setAside(text.slice(start, sign.lastIndex))
    position = sign.lastIndex
  }
  return result + text.slice(position)
}

const outsideDisplayed = (text: string, change: (text: string) => string) =>
  text
    .split(DISPLAYED_RE)
    .map((piece, index) => (index % 2 ? piece : change(piece)))
    .join('')

export function extractDollarEnclosedStrings(text: string): ExtractedSpans {
  const extracted: string[] = []
  const setAside = (span: string) => `__PLACEHOLDER_${extracted.push(span) - 1}__`
  const withoutData = outsideDisplayed(text, (piece) =>
    piece.replace(BRACKET_RE, (span, content: string) =>
      isTexFormula(content) ? span : setAside(span),
    ),
  )
  const transformed = outsideDisplayed(withoutData, (piece) => setTextsAside(piece, setAside))
  return { transformed, extracted }
}

export const restoreString = (text: string, extracted: string[]): string =>
  text.replace(/__PLACEHOLDER_(\d+)__/g, (placeholder, index) => extracted[index] ?? placeholder)
