/** Longer data would hold up the page. */
const MAX_LENGTH = 2_000_000
/** Deeper levels would take more blanks than a text can hold. */
const MAX_DEPTH = 100
const TOKEN_RE = /"[^"\\]*(?:\\.[^"\\]*)*"|[{}[\],:]|[^\s{}[\],:"]+/g

function isJson(text: string): boolean {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

/** Lays JSON out over lines without touching a value: numbers keep all their digits. */
export function indentJson(text: string): string {
  if (text.length > MAX_LENGTH || !isJson(text)) return text
  const parts: string[] = []
  let depth = 0
  let previous = ''
  const breakLine = () => parts.push('\n', '  '.repeat(Math.min(depth, MAX_DEPTH)))
  for (const [token] of text.matchAll(TOKEN_RE)) {
    const isClosing = token === '}' || token === ']'
    const isAfterOpening = previous === '{' || previous === '['
    if (isClosing) depth--
    if (isClosing !== isAfterOpening || previous === ',') breakLine()
    parts.push(token === ':' ? ': ' : token)
    if (token === '{' || token === '[') depth++
    previous = token
  }
  return parts.join('')
}
