/**
 * Reads the head of a Markdown file, between its `---` lines, with a small line reader that knows
 * only part of YAML. `parseFrontmatter` walks over the lines and hands what follows a key to
 * `readValue`, which also tells how many lines below it has used up, so that the walk can skip
 * them. A value comes out as text or as a list, depending on how it was written; callers go
 * through `asString` or `asList` to get the form they need.
 */
export interface FrontMatter {
  data: Record<string, string | string[]>
  body: string
}

const BLOCK = /^([|>])[+-]?$/

function unquote(text: string): string {
  const value = text.trim()
  const quote = value.at(0)
  // The length check keeps a lone quote mark from being taken for its own closing one.
  const isQuoted = value.length > 1 && (quote === '"' || quote === "'") && value.endsWith(quote)
  return isQuoted ? value.slice(1, -1) : value
}

/** The lines from a place on, up to the first that doesn't fit. */
function takeWhile(lines: string[], from: number, fits: (line: string) => boolean): string[] {
  let end = from
  while (end < lines.length && fits(lines[end]!)) end++
  return lines.slice(from, end)
}

/** A value goes on in the lines below it, or stands alone. */
function readValue(value: string, lines: string[], below: number) {
  const [, style] = BLOCK.exec(value) ?? []
  if (style) {
    // Empty lines belong to the block, which ends at the first line that isn't indented.
    const block = takeWhile(lines, below, (line) => /^(\s|$)/.test(line))
    const text = block.map((line) => line.trim()).join(style === '|' ? '\n' : ' ')
    return { value: text.trim(), used: block.length }
  }
  if (!value) {
    const items = takeWhile(lines, below, (line) => /^\s*-\s+\S/.test(line))
    const texts = items.map((line) => unquote(line.replace(/^\s*-\s+/, '')))
    return { value: texts.length > 0 ? texts : '', used: items.length }
  }
  const [, list] = /^\[(.*)\]$/.exec(value) ?? []
  // Compared with undefined because `[]` captures an empty text, which must become an empty list
  // and not the string `[]`.
  if (list === undefined) return { value: unquote(value), used: 0 }
  return { value: list.trim() ? list.split(',').map(unquote) : [], used: 0 }
}

/** The plain keys at the head of a Markdown file of a package; nested ones are passed over. */
export function parseFrontmatter(raw: string): FrontMatter {
  const text = raw.replace(/^\uFEFF/, '').replaceAll('\r\n', '\n')
  const [, head, body = ''] = /^---([\s\S]*?)\n---[^\n]*(?:\n([\s\S]*))?$/.exec(text) ?? []
  // Also the way out for an opening `---` that is never closed: nothing is lost, the whole text is
  // the body.
  if (head === undefined) return { data: {}, body: text }
  const data: FrontMatter['data'] = {}
  const lines = head.split('\n')
  for (let at = 0; at < lines.length; at++) {
    const [, key, value = ''] = /^([\w-]+)\s*:\s*(.*)$/.exec(lines[at]!) ?? []
    if (!key) continue
    const read = readValue(value.trim(), lines, at + 1)
    data[key] = read.value
    // Skips only the lines below the key; the loop's own step takes the key's line.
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
