import { utils } from '@e965/xlsx'
import type { CellObject, Range, WorkSheet } from '@e965/xlsx'
import type { Cell, Row, Sheet } from './messages'

/** As many rows say how wide a column has to be. */
const MEASURED_ROWS = 200
const MIN_WIDTH = 8
const MAX_WIDTH = 42

type Data = (CellObject | undefined)[][]

const dataOf = (sheet: WorkSheet): Data => (sheet['!data'] as Data | undefined) ?? []

const textOf = (cell?: CellObject): string => (cell ? utils.format_cell(cell) : '')

/** A Chinese character takes the room of two others. */
const widthOf = (text: string) => text.replace(/[\u2e80-\uffff]/g, 'xx').length

export function describeSheet(name: string, sheet: WorkSheet): Sheet {
  const data = dataOf(sheet)
  const columns = data.reduce((most, row) => Math.max(most, row?.length ?? 0), 0)
  const widths = Array.from<number>({ length: columns }).fill(MIN_WIDTH)
  for (const row of data.slice(0, MEASURED_ROWS))
    row?.forEach((cell, column) => {
      widths[column] = Math.min(MAX_WIDTH, Math.max(widths[column]!, widthOf(textOf(cell)) + 2))
    })
  return { name, rows: columns > 0 ? data.length : 0, widths }
}

const covers = ({ s, e }: Range, row: number, column: number) =>
  row >= s.r && row <= e.r && column >= s.c && column <= e.c

/** The rows from one up to another, as far as cells that were joined lie within them. */
export function readRows(sheet: WorkSheet, from: number, to: number): Row[] {
  const data = dataOf(sheet)
  const joined = (sheet['!merges'] ?? []).filter(({ s, e }) => s.r < to && e.r >= from)
  return data.slice(from, to).map((cells, index) => {
    const row: Row = []
    const number = from + index
    for (let column = 0; column < (cells?.length ?? 0); column++) {
      const range = joined.find((candidate) => covers(candidate, number, column))
      const isFirst = !range || (range.s.c === column && Math.max(range.s.r, from) === number)
      if (!isFirst) continue
      const source = range ? data[range.s.r]?.[range.s.c] : cells[column]
      const cell: Cell = { text: textOf(source) }
      if (source?.t === 'n') cell.isNumber = true
      if (range) {
        cell.columns = range.e.c - range.s.c + 1
        cell.rows = Math.min(range.e.r + 1, to) - number
      }
      row.push([column, cell])
    }
    return row
  })
}
