/** A control word with its parameter and the blank that ends it, a run of bytes, or one of RTF's single signs. */
const TOKEN_RE =
  /\\([a-z]{1,31})(-?\d{1,10})? ?|((?:\\'[\da-f]{2})+)|\\'[\da-f]?|\\([^])|[{}\r\n]+|[^\\{}\r\n]+/gi

/** By the number of a code page, or that of a font's characters. */
const ENCODINGS = new Map([
  ['932', 'shift_jis'],
  ['936', 'gb18030'],
  ['949', 'euc-kr'],
  ['950', 'big5'],
  ['128', 'shift_jis'],
  ['129', 'euc-kr'],
  ['134', 'gb18030'],
  ['136', 'big5'],
])
const WESTERN = 'windows-1252'

/** Programs in English name a western code page, and only with the font that a text is Chinese. */
function findEncoding(rtf: string): string {
  const named = rtf.matchAll(/\\(?:ansicpg|fcharset)(\d+)/g)
  for (const [, number] of named) {
    const encoding = ENCODINGS.get(number!)
    if (encoding) return encoding
  }
  return WESTERN
}

function decodeBytes(run: string, encoding: string): string {
  const bytes = Uint8Array.from(run.match(/[\da-f]{2}/gi)!, (code) => parseInt(code, 16))
  const text = new TextDecoder(encoding).decode(bytes)
  return text.includes('\uFFFD') ? new TextDecoder(WESTERN).decode(bytes) : text
}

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

function textOf([token, word, parameter, run, sign]: RegExpExecArray, encoding: string): string {
  if (word === 'u' && parameter) return unicodeCharacter(Number(parameter))
  if (word) return BREAKS.get(word) ?? ''
  if (run) return decodeBytes(run, encoding)
  if (sign) return SIGNS.get(sign) ?? ''
  return /^[{}\r\n\\]/.test(token) ? '' : token
}

/** The text of an RTF document. What its tables of fonts and styles say stands in it too. */
export function rtfToText(rtf: string): string {
  const parts: string[] = []
  const encoding = findEncoding(rtf)
  let isAfterUnicode = false
  for (const match of rtf.matchAll(TOKEN_RE)) {
    const [, word, parameter] = match
    const text = textOf(match, encoding)
    // One sign after a Unicode character stands in for it in older programs.
    parts.push(isAfterUnicode && !word ? text.slice(1) : text)
    isAfterUnicode = word === 'u' && parameter !== undefined
  }
  return parts.join('')
}
