export interface FrontMatter {
  data: Record<string, string | string[]>
  body: string
}

const BLOCK = /^([|>])[+-]?$/

function unquote(text: string): string {
  const value = text.trim()
  const quote = value.at(0)
  const isQuoted = value.length > 1 && (quote === '"' || quote === "'") && value.endsWith(quote)
  return isQuoted ? value.slice(1, -1) : value
}

/** How many of the lines at the start fit. */
function countWhile(lines: string[], fits: (line: string) => boolean): number {
  const end = lines.findIndex((line) => !fits(line))
  return end < 0 ? lines.length : end
}

function readValue(value: string, rest: string[]): { value: string | string[]; used: number } {
  const [, style] = BLOCK.exec(value) ?? []
  if (style) {
    const used = countWhile(rest, (line) => /^(\s|$)/.test(line))
    const lines = rest.slice(0, used).map((line) => line.trim())
    return { value: lines.join(style === '|' ? '\n' : ' ').trim(), used }
  }
  if (!value) {
    const used = countWhile(rest, (line) => /^\s*-\s+\S/.test(line))
    const items = rest.slice(0, used).map((line) => unquote(line.replace(/^\s*-\s+/, '')))
    return { value: used > 0 ? items : '', used }
  }
  const [, list] = /^\[(.*)\]$/.exec(value) ?? []
  if (list === undefined) return { value: unquote(value), used: 0 }
  return { value: list.trim() ? list.split(',').map(unquote) : [], used: 0 }
}

/** The plain keys at the head of a Markdown file of a package; nested ones are passed over. */
export function parseFrontmatter(raw: string): FrontMatter {
  const text = raw.replace(/^\uFEFF/, '').replaceAll('\r\n', '\n')
  const [, head, body = ''] = /^---([\s\S]*?)\n---[^\n]*(?:\n([\s\S]*))?$/.exec(text) ?? []
  if (head === undefined) return { data: {}, body: text }
  const data: FrontMatter['data'] = {}
  const lines = head.split('\n')
  for (let at = 0; at < lines.length; at++) {
    const [, key, value = ''] = /^([\w-]+)\s*:\s*(.*)$/.exec(lines[at]!) ?? []
    if (!key) continue
    const read = readValue(value.trim(), lines.slice(at + 1))
    data[key] = read.value
    at += read.used
  }
  return { data, body }
}

export const asString = (value?: string | string[]): string =>
  (Array.isArray(value) ? (value[0] ?? '') : (value ?? '')).trim()

export const asList = (value?: string | string[]): string[] =>
  [value ?? []]
    .flat()
    .map((item) => item.trim())
    .filter(Boolean)
