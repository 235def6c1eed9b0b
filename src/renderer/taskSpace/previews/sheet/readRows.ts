import { utils } from '@e965/xlsx'
import type { CellObject, Range, WorkSheet } from '@e965/xlsx'
import { columnsOf, dataOf } from './sheetData'
import type { Cell, Row, Sheet } from './messages'

/** As many rows say how wide a column has to be. */
const MEASURED_ROWS = 200
const MIN_WIDTH = 8
const MAX_WIDTH = 42

const FORMAT_PART_RE = /"[^"]*"|\[[^\]]*\]|\\.|([\u0080-\uffff]+)/g

/** Signs such as "¥" may stand in a number's format as they are, but the reader wants quotes round them. */
const quoteSigns = (format: string) =>
  format.replace(FORMAT_PART_RE, (part, signs?: string) => (signs ? `"${signs}"` : part))

/** Programs that don't calculate leave formulas without a result. */
function textOf(cell?: CellObject): string {
  if (!cell) return ''
  if (cell.t === 'z') return cell.f ? `=${cell.f}` : ''
  return utils.format_cell({ ...cell, z: cell.z && quoteSigns(String(cell.z)) })
}

/** A Chinese character takes the room of two others. */
const widthOf = (text: string) => text.replace(/[\u2e80-\uffff]/g, 'xx').length

export function describeSheet(name: string, sheet: WorkSheet): Sheet {
  const data = dataOf(sheet)
  const columns = columnsOf(sheet)
  const placeOf = (row: number, column: number) => `${row} ${column}`
  const wide = new Set(
    sheet['!merges']?.filter(({ s, e }) => e.c > s.c).map(({ s }) => placeOf(s.r, s.c)),
  )
  const measured = data.slice(0, MEASURED_ROWS)
  const widths = columns.map((column) => {
    const texts = Array.from(measured, (row, number) =>
      wide.has(placeOf(number, column)) ? '' : textOf(row?.[column]),
    )
    return Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, ...texts.map((text) => widthOf(text) + 2)))
  })
  return { name, rows: columns.length > 0 ? data.length : 0, columns, widths }
}

const covers = ({ s, e }: Range, row: number, column: number) =>
  row >= s.r && row <= e.r && column >= s.c && column <= e.c

/** The rows from one up to another, as far as cells that were joined lie within them. */
export function readRows(sheet: WorkSheet, from: number, to: number): Row[] {
  const data = dataOf(sheet)
  const columns = columnsOf(sheet)
  const joined = (sheet['!merges'] ?? []).filter(({ s, e }) => s.r < to && e.r >= from)
  // Rows without a cell are gaps, which `map` would leave out.
  return Array.from(data.slice(from, to), (cells, index) => {
    const row: Row = []
    const number = from + index
    for (const column of columns) {
      const range = joined.find((candidate) => covers(candidate, number, column))
      const spanned = range ? columns.filter((it) => it >= range.s.c && it <= range.e.c) : []
      const isFirst = !range || (spanned[0] === column && Math.max(range.s.r, from) === number)
      if (!isFirst) continue
      const source = range ? data[range.s.r]?.[range.s.c] : cells?.[column]
      const cell: Cell = { text: textOf(source) }
      if (source?.t === 'n') cell.isNumber = true
      if (range) {
        cell.columns = spanned.length
        cell.rows = Math.min(range.e.r + 1, to) - number
      }
      row.push(cell)
    }
    return row
  })
}
