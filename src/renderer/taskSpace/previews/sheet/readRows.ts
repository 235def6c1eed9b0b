import { utils } from '@e965/xlsx'
import type { CellObject, Range, WorkSheet } from '@e965/xlsx'
import type { Cell, Row, Sheet } from './messages'

/** As many rows say how wide a column has to be. */
const MEASURED_ROWS = 200
const MIN_WIDTH = 8
const MAX_WIDTH = 42

type Data = (CellObject | undefined)[][]

const dataOf = (sheet: WorkSheet): Data => (sheet['!data'] as Data | undefined) ?? []

const FORMAT_PART_RE = /"[^"]*"|\[[^\]]*\]|\\.|([\u0080-\uffff]+)/g

/** Signs such as "¥" may stand in a number's format as they are, but the reader wants quotes round them. */
const quoteSigns = (format: string) =>
  format.replace(FORMAT_PART_RE, (part, signs?: string) => (signs ? `"${signs}"` : part))

const textOf = (cell?: CellObject): string =>
  cell ? utils.format_cell({ ...cell, z: cell.z && quoteSigns(String(cell.z)) }) : ''

const countColumns = (data: Data) => data.reduce((most, row) => Math.max(most, row?.length ?? 0), 0)

/** A Chinese character takes the room of two others. */
const widthOf = (text: string) => text.replace(/[\u2e80-\uffff]/g, 'xx').length

export function describeSheet(name: string, sheet: WorkSheet): Sheet {
  const data = dataOf(sheet)
  const columns = countColumns(data)
  const widths = Array.from<number>({ length: columns }).fill(MIN_WIDTH)
  const placeOf = (row: number, column: number) => `${row} ${column}`
  const wide = new Set(
    sheet['!merges']?.filter(({ s, e }) => e.c > s.c).map(({ s }) => placeOf(s.r, s.c)),
  )
  for (const [number, row] of data.slice(0, MEASURED_ROWS).entries())
    row?.forEach((cell, column) => {
      if (wide.has(placeOf(number, column))) return
      widths[column] = Math.min(MAX_WIDTH, Math.max(widths[column]!, widthOf(textOf(cell)) + 2))
    })
  return { name, rows: columns > 0 ? data.length : 0, widths }
}

const covers = ({ s, e }: Range, row: number, column: number) =>
  row >= s.r && row <= e.r && column >= s.c && column <= e.c

/** The rows from one up to another, as far as cells that were joined lie within them. */
export function readRows(sheet: WorkSheet, from: number, to: number): Row[] {
  const data = dataOf(sheet)
  const columns = countColumns(data)
  const joined = (sheet['!merges'] ?? []).filter(({ s, e }) => s.r < to && e.r >= from)
  // Rows without a cell are gaps, which `map` would leave out.
  return Array.from(data.slice(from, to), (cells, index) => {
    const row: Row = []
    const number = from + index
    for (let column = 0; column < columns; column++) {
      const range = joined.find((candidate) => covers(candidate, number, column))
      const isFirst = !range || (range.s.c === column && Math.max(range.s.r, from) === number)
      if (!isFirst) continue
      const source = range ? data[range.s.r]?.[range.s.c] : cells?.[column]
      const cell: Cell = { text: textOf(source) }
      if (source?.t === 'n') cell.isNumber = true
      if (range) {
        cell.columns = Math.min(range.e.c + 1, columns) - column
        cell.rows = Math.min(range.e.r + 1, to) - number
      }
      row.push(cell)
    }
    return row
  })
}
