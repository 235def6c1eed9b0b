const SEPARATOR_RE = /^\|[\s:]*-+[\s:]*/

const isRow = (line = '') => line.startsWith('|') && line.indexOf('|', 1) > 0

/** Agents tend to forget the line below a table's head, without which it is no table. */
export function fixTableSeparator(text: string): string {
  const lines = text.split('\n')
  const trimmed = lines.map((line) => line.trim())
  return lines
    .flatMap((line, index) => {
      const [head, next = ''] = trimmed.slice(index, index + 2)
      const isHead = isRow(head) && isRow(next) && !trimmed[index - 1]?.startsWith('|')
      if (!isHead || SEPARATOR_RE.test(next)) return [line]
      const cells = head!.split('|').slice(1, -1)
      return [line, `|${cells.map(() => '---').join('|')}|`]
    })
    .join('\n')
}
