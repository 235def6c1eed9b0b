import { read, utils } from '@e965/xlsx'
import type { WorkSheet } from '@e965/xlsx'

/** Row by row, since a sheet may say that it reaches to its last possible cell. */
function rowsOf(sheet: WorkSheet): string[] {
  const rows: string[] = []
  const data = sheet['!data'] ?? []
  data.forEach((cells, index) => {
    const texts = Array.from(cells ?? [], (cell) => (cell ? utils.format_cell(cell) : ''))
    if (texts.some(Boolean)) rows.push(`${index + 1}: ${texts.join(' | ')}`)
  })
  return rows
}

/** Every sheet under its name, each row with its number. */
export function sheetText(bytes: Uint8Array): string {
  const book = read(bytes, { type: 'array', dense: true })
  return book.SheetNames.map((name) =>
    [`# ${name}`, ...rowsOf(book.Sheets[name]!)].join('\n'),
  ).join('\n\n')
}
