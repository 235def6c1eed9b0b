/** A control word with its parameter and the blank that ends it, or one of RTF's single signs. */
const TOKEN_RE = /\\([a-z]{1,31})(-?\d{1,10})? ?|\\'([\da-f]{0,2})|\\([^])|[{}\r\n]+|[^\\{}\r\n]+/gi
const BREAKS: Record<string, string> = { par: '\n', line: '\n', tab: '\t' }

/** The text of an RTF document. What its tables of fonts and styles say stands in it too. */
export function rtfToText(rtf: string): string {
  const parts: string[] = []
  let isAfterUnicode = false
  for (const [token, word, parameter, hex, symbol] of rtf.matchAll(TOKEN_RE)) {
    // One sign after a Unicode character stands in for it in older programs.
    const isFallback = isAfterUnicode
    isAfterUnicode = false
    if (word === 'u' && parameter) {
      const code = Number(parameter)
      if (code !== 0) parts.push(String.fromCharCode(code < 0 ? code + 65536 : code))
      isAfterUnicode = true
    } else if (word) parts.push(BREAKS[word] ?? '')
    else if (hex !== undefined) {
      if (hex && !isFallback) parts.push(String.fromCharCode(parseInt(hex, 16)))
    } else if (symbol) {
      if (!isFallback && '\\{}~'.includes(symbol)) parts.push(symbol === '~' ? ' ' : symbol)
    } else if (!/^[{}\r\n]/.test(token)) parts.push(isFallback ? token.slice(1) : token)
  }
  return parts.join('')
}
