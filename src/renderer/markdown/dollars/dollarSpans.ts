import { isTexFormula } from './isTexFormula'

// The typesetter takes whatever stands between dollar signs for a formula. What rather is money waits behind
// a placeholder meanwhile. All text here is escaped for HTML.

const DOUBLE_DOLLAR_RE = /\$\$([\s\S]*?)\$\$/g
const BRACKET_RE = /\\\[([\s\S]*?)\\\]/g
/** A dollar sign before a digit closes no formula but begins the next amount. */
const SINGLE_DOLLAR_RE = /\$([^$]+?)\$(\d?)/g
/** From the sign behind one amount to that behind the next: "100$ - 200$". */
const BETWEEN_AMOUNTS_RE = /^(?:[^\w\\$]|&[lg]t;)*\d[\d.,]*$/
/** The second sign begins a name too: "$a = $b", "${name}和${value}". */
const NAME_RE = /^(?:\s\$[A-Za-z_]|.\$\{)/

export interface ExtractedSpans {
  transformed: string
  /** The span at index n stands behind the placeholder with the number n. */
  extracted: string[]
}

export function extractDollarEnclosedStrings(text: string): ExtractedSpans {
  const displayed: string[] = []
  const extracted: string[] = []
  const setAside = (span: string) => `__PLACEHOLDER_${extracted.push(span) - 1}__`

  const transformed = text
    .replace(DOUBLE_DOLLAR_RE, (span) => `__DOUBLE_DOLLAR_TEMP_${displayed.push(span) - 1}__`)
    .replace(BRACKET_RE, (span, content: string) => (isTexFormula(content) ? span : setAside(span)))
    .replace(SINGLE_DOLLAR_RE, (span, content: string, digit: string, at: number, all: string) => {
      const isMoney = digit || (/\d/.test(all.charAt(at - 1)) && BETWEEN_AMOUNTS_RE.test(content))
      const isText = isMoney || NAME_RE.test(all.slice(at + content.length, at + span.length + 1))
      if (!content.trim() || (!isText && isTexFormula(content))) return span
      return setAside(`$${content}$`) + digit
    })
    .replace(/__DOUBLE_DOLLAR_TEMP_(\d+)__/g, (marker, index) => displayed[index] ?? marker)
  return { transformed, extracted }
}

export const restoreString = (text: string, extracted: string[]): string =>
  text.replace(/__PLACEHOLDER_(\d+)__/g, (placeholder, index) => extracted[index] ?? placeholder)
