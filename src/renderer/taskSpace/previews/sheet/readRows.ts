import type { Range, WorkSheet } from '@e965/xlsx'
import { cellText } from '../../../../shared/workbook/cellText'
import { dataOf } from '../../../../shared/workbook/sheetData'
import { columnsOf } from './columnsOf'
import type { Cell, Row, Sheet } from './messages'

/** As many rows say how wide a column has to be. */
const MEASURED_ROWS = 200
const MIN_WIDTH = 8
const MAX_WIDTH = 42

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
      wide.has(placeOf(number, column)) ? '' : cellText(row?.[column]),
    )
    return Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, ...texts.map((text) => widthOf(text) + 3)))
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
      const cell: Cell = { text: cellText(source) }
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
