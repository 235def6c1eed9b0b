/** A control word with its parameter and the blank that ends it, a run of bytes, or one of RTF's single signs. */
const TOKEN_RE =
  /\\([a-z]{1,31})(-?\d{1,10})? ?|((?:\\'[\da-f]{2})+)|\\'[\da-f]?|\\([^])|[{}]|[\r\n]+|[^\\{}\r\n]+/gi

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

/** Groups that hold no text of the document; so do all that begin with "\\*". */
const ASIDE_RE =
  /^(?:fonttbl|colortbl|stylesheet|info|pict|object|header[lrf]?|footer[lrf]?|listtable|listtext)$/

const BREAKS = new Map([
  ['par', '\n'],
  ['line', '\n'],
  ['tab', '\t'],
  ['cell', '\t'],
  ['row', '\n'],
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

export const isRtf = (text: string): boolean => /^\s*\{\\rtf/.test(text)

/** The text of an RTF document. */
export function rtfToText(rtf: string): string {
  const parts: string[] = []
  const encoding = findEncoding(rtf)
  let isAfterUnicode = false
  /** How many groups are open, and how many were when one began that is left out. */
  let [depth, aside] = [0, Infinity]
  for (const match of rtf.matchAll(TOKEN_RE)) {
    const [token, word = '', parameter, , sign] = match
    if (token === '{') depth++
    else if (token === '}' && --depth < aside) aside = Infinity
    if (sign === '*' || ASIDE_RE.test(word)) aside = Math.min(aside, depth)
    if (depth >= aside) continue
    const text = textOf(match, encoding)
    // One sign after a Unicode character stands in for it in older programs.
    parts.push(isAfterUnicode && !word ? text.slice(1) : text)
    isAfterUnicode = word === 'u' && parameter !== undefined
  }
  return parts.join('')
}
