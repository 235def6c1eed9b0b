import { extractDollarEnclosedStrings, restoreString } from '../dollars/dollarSpans'
import { escapeStr, revertEscapeStr } from '../parser/escapeStr'
import { seal } from '../parser/sealedText'

/** Text of this length without an empty line is data, in which the search for pairs takes too long. */
const MAX_LENGTH = 20_000
const FORMULA_DELIMITER_RE = /\$|\\[([]|\\begin\{|\\(?:eq)?ref\{/
const OPENING_RE = /\\\$|\$\$|\$|\\[([]|\\begin\{([a-z]+\*?)\}|\\(?:eq)?ref\{/g
const CLOSINGS: Record<string, string> = {
  '\\[': '\\]',
  '\\(': '\\)',
  '\\ref{': '}',
  '\\eqref{': '}',
}

const hasFormulaDelimiter = (text: unknown): boolean =>
  typeof text === 'string' && FORMULA_DELIMITER_RE.test(text)

const isDollar = (sign: string) => sign === '$' || sign === '$$'

/** An escaped dollar sign ends nothing. */
function findClosing(text: string, closing: string, from: number): number {
  const end = text.indexOf(closing, from)
  const isEscaped = isDollar(closing) && /(?<!\\)\\$/.test(text.slice(from, end).slice(-2))
  return end >= 0 && isEscaped ? findClosing(text, closing, end + 1) : end
}

/** Seals whatever stands between delimiters, so that no sign in it is taken for Markdown. */
function sealSpans(text: string): string {
  const opening = new RegExp(OPENING_RE)
  const unclosed = new Set<string>()
  let result = ''
  let position = 0
  for (let match = opening.exec(text); match; match = opening.exec(text)) {
    const [sign, environment] = match
    const closing = environment ? `\\end{${environment}}` : isDollar(sign) ? sign : CLOSINGS[sign]
    if (!closing || unclosed.has(closing)) continue
    const end = findClosing(text, closing, opening.lastIndex)
    if (end < 0) {
      unclosed.add(closing)
      continue
    }
    const content = text.slice(opening.lastIndex, end)
    opening.lastIndex = end + closing.length
    if (!content.trim()) continue
    const span = text.slice(match.index, opening.lastIndex)
    result += text.slice(position, match.index) + seal(revertEscapeStr(span))
    position = opening.lastIndex
  }
  return result + text.slice(position)
}

/** Marks the formulas of a piece of text; prices stay as they are. */
export function sealFormulas(text: string): string {
  if (text.length > MAX_LENGTH || !hasFormulaDelimiter(text)) return text
  const { transformed, extracted } = extractDollarEnclosedStrings(escapeStr(text))
  return revertEscapeStr(restoreString(sealSpans(transformed), extracted))
}
