/** A control word with its parameter and the blank that ends it, or one of RTF's single signs. */
const TOKEN_RE = /\\([a-z]{1,31})(-?\d{1,10})? ?|\\'([\da-f]{0,2})|\\([^])|[{}\r\n]+|[^\\{}\r\n]+/gi

const BREAKS = new Map([
  ['par', '\n'],
  ['line', '\n'],
  ['tab', '\t'],
])
const SIGNS = new Map([
  ['\\', '\\'],
  ['{', '{'],
  ['}', '}'],
  ['~', ' '],
])

/** Above half of them, the codes are counted from the other end. */
function unicodeCharacter(code: number): string {
  if (code === 0) return ''
  return String.fromCharCode(code < 0 ? code + 0x10000 : code)
}

function textOf([token, word, parameter, hex, sign]: RegExpExecArray): string {
  if (word === 'u' && parameter) return unicodeCharacter(Number(parameter))
  if (word) return BREAKS.get(word) ?? ''
  if (hex !== undefined) return hex && String.fromCharCode(parseInt(hex, 16))
  if (sign) return SIGNS.get(sign) ?? ''
  return /^[{}\r\n]/.test(token) ? '' : token
}

/** The text of an RTF document. What its tables of fonts and styles say stands in it too. */
export function rtfToText(rtf: string): string {
  const parts: string[] = []
  let isAfterUnicode = false
  for (const match of rtf.matchAll(TOKEN_RE)) {
    const [, word, parameter] = match
    const text = textOf(match)
    // One sign after a Unicode character stands in for it in older programs.
    parts.push(isAfterUnicode && !word ? text.slice(1) : text)
    isAfterUnicode = word === 'u' && parameter !== undefined
  }
  return parts.join('')
}
