import { MONEY_PATTERNS, SENTENCE_PATTERNS } from './proseRules'

const FORMULA = true
const TEXT = false

const isBracketed = (text: string) => /^(?:\{[\s\S]*\}|\[[\s\S]*\])$/.test(text)

const isDollarWrapped = (text: string) =>
  text.length > 2 && text.startsWith('$') && text.endsWith('$')

const ENTITIES: Record<string, string> = {
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
  '&amp;': '&',
}

/** As the author wrote it, but with the backslashes of a command that were doubled. */
const asWritten = (content: string) =>
  content
    .replace(/&(?:lt|gt|quot|#39|amp);/g, (entity) => ENTITIES[entity]!)
    .replace(/\\\\(?=\w)/g, '\\')

/** Data in braces or brackets, whose quotes are escaped. */
function isJson(content: string): boolean {
  const hasEscapedQuote = content.includes('\\&quot;')
  if (hasEscapedQuote && /\\&quot;[^\\]+\\&quot;\s*:\s*\\&quot;[^\\]*\\&quot;/.test(content))
    return true
  if (!isBracketed(content)) return false
  return hasEscapedQuote || (/&quot;|\\"/.test(content) && content.includes(':'))
}

/** Code in backquotes that lost its way between two dollar signs. */
const isCode = (content: string) =>
  /^[A-Z_]+\[|@\\`|\$\w+\\`|``/.test(content) ||
  (content.startsWith('$') && content.endsWith('$') && content.includes('\\`'))

/** A sign behind a letter or digit belongs to a formula: "a_1 + a_2", "2*x + 3*y". */
const MARKDOWN_RE =
  /\*\*.*?\*\*|__.*?__|(?<![\w)\]}'])([_*])(?=[^\s_*]).*?\1(?!\w)|~~.*?~~|\[[^[\]\n]*\]\([^()\n]*\)/

const isHeading = (line: string) => /^#{1,6}\s+/.test(line.trim())

/** A price on one line, and what it is the price of on the next. */
function isLabelledPrice([amount = '', label = '']: string[]): boolean {
  return (
    /^\$?\s*\d+(\.\d+)?\s*$/.test(amount.trim()) &&
    (/^\*\*.*?(价格|原价|折扣|优惠|促销|售价).*?\*\*\s*:/.test(label.trim()) ||
      /^\*\*(Price|Original|Discount|Sale|Special).*?\*\*\s*:/i.test(label.trim()))
  )
}

const isProse = (content: string) => {
  const trimmed = content.trim()
  const lines = trimmed.split('\n')
  return (
    !trimmed ||
    isJson(content) ||
    content.includes('##') ||
    isCode(content) ||
    (MARKDOWN_RE.test(content) && !content.includes('\\')) ||
    lines.some(isHeading) ||
    isLabelledPrice(lines) ||
    SENTENCE_PATTERNS.some((pattern) => pattern.test(content)) ||
    MONEY_PATTERNS.some((pattern) => pattern.test(trimmed))
  )
}

/** "don't", and not the prime of "f'(x)". */
const HAS_APOSTROPHE_RE = /[a-z]'[a-z]/i

const NESTED_BRACKETS_RE = /[{}()[\]]{2,}/
const DATA_RE = /^\s*[[{].*?\\".*?[\]}]\s*$/

/** Short names and numbers without a blank or comma at their ends: "2x", "|x|", "n!", "x, y", "ABC". */
const TERM_RE =
  /^(?=[\w|])(?=.*[a-zA-Z])(?:[\d ,.|!']|(?<![a-zA-Z])(?:[a-zA-Z]{1,2}|[A-Z]{3})(?![a-zA-Z]))+(?<![ ,.])$/

/** What only formulas have, in their author's spelling. */
const FORMULA_SIGNS: Array<RegExp | ((text: string) => boolean)> = [
  /\\([a-zA-Z]+|[=<>])/,
  /\b[a-zA-Z]\s*[+\-*/]?\s*\d+\s*[=<>]?\s*\d*\b/,
  /^\s*[a-zA-Z]'*\([^()]*\)\s*$/,
  (text) => NESTED_BRACKETS_RE.test(DATA_RE.test(text) ? text.replace(/^[{}()[\]]+/, '') : text),
  /[+\-*/=<>^_≤≥]/,
  (text) => /[\\{}]/.test(text) && !/\\[`"]/.test(text),
]

/** Whether what stands between two dollar signs is a formula, or a piece of a text about money. */
export function isTexFormula(content: string): boolean {
  if (isProse(content)) return TEXT
  if (isDollarWrapped(content)) {
    const inner = content.slice(1, -1)
    if (/^\s*\d+(\.\d+)?\s*$/.test(inner) || inner.includes('#')) return TEXT
    if (/^[a-zA-Z]+$/.test(inner.trim())) return FORMULA
  }
  if (/^([a-zA-Z]|[A-Z]{2})$/.test(content.trim())) return FORMULA
  const text = asWritten(content)
  if (TERM_RE.test(text)) return FORMULA
  if (/\([^()]+,[^()]+\)|\[[^[\]]+,[^[\]]+\]/.test(text)) return FORMULA
  if (text.includes('#') || HAS_APOSTROPHE_RE.test(text)) return TEXT
  return FORMULA_SIGNS.some((sign) => (typeof sign === 'function' ? sign(text) : sign.test(text)))
}
