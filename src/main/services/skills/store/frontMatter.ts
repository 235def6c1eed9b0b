interface FrontMatter {
  /** With its line end. */
  opening: string
  /** Lines between the marks, without the last line end. */
  block: string
  /** From the closing mark's line end to the end. */
  rest: string
  lineEnd: '\n' | '\r\n'
}

/** What stands between a first line "---" and the next line that begins so. */
export function splitFrontMatter(text: string): FrontMatter | undefined {
  const opening = /^---(\r?\n)/.exec(text)
  if (!opening) return undefined
  const start = opening[0].length
  const closing = /(^|\r?\n)---/.exec(text.slice(start))
  if (!closing) return undefined
  const end = start + closing.index
  return {
    opening: opening[0],
    block: text.slice(start, end),
    rest: text.slice(end),
    lineEnd: opening[1] === '\r\n' ? '\r\n' : '\n',
  }
}

export const joinFrontMatter = ({ opening, block, rest, lineEnd }: FrontMatter): string =>
  // The marks of an empty block stand one below the other.
  opening + block + (block && rest.startsWith('---') ? lineEnd : '') + rest

const unquote = (value: string): string => /^(["'])(.*)\1$/s.exec(value)?.[2] ?? value

const isBlank = (line: string) => !line.trim()

/** The lines of a value that stands below its key. */
export function blockLength(following: string[]): number {
  const end = following.findIndex((line) => !isBlank(line) && !/^[ \t]/.test(line))
  return end < 0 ? following.length : end
}

export const isBlockMark = (value: string): boolean => /^[>|][-+]?$/.test(value)

function readBlock(mark: string, following: string[]): string {
  const lines = following
    .slice(0, blockLength(following))
    .map((line) => (isBlank(line) ? '' : line.replace(/^[ \t]+/, '')))
  return mark.startsWith('>')
    ? lines.join(' ').replace(/\s+/g, ' ').trim()
    : lines.join('\n').trimEnd()
}

/** The value of the first line that has any of the keys; flat lines are all that is understood. */
export function parseField(block: string, keys: readonly string[]): string | undefined {
  const lines = block.split(/\r?\n/)
  const field = new RegExp(`^(?:${keys.join('|')})\\s*:(.*)$`)
  const index = lines.findIndex((line) => field.test(line))
  if (index < 0) return undefined
  const value = field.exec(lines[index]!)![1]!.trim()
  const text = isBlockMark(value) ? readBlock(value, lines.slice(index + 1)) : unquote(value)
  return text || undefined
}
