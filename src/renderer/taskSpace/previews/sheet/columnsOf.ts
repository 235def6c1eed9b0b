import type { WorkSheet } from '@e965/xlsx'
import { dataOf, isEmpty } from '../../../../shared/workbook/sheetData'
import type { Data } from '../../../../shared/workbook/sheetData'

/** Wider sheets than this show only the columns in which something stands. */
const MAX_COLUMNS = 200

const columnsBySheet = new WeakMap<WorkSheet, number[]>()

function findColumns(data: Data): number[] {
  const count = data.reduce((most, row) => Math.max(most, row?.length ?? 0), 0)
  if (count <= MAX_COLUMNS) return Array.from({ length: count }, (_, column) => column)
  const used = new Set<number>()
  // Places without a cell are skipped, of which a far one leaves millions.
  data.forEach((row) =>
    row.forEach((cell, column) => {
      if (!isEmpty(cell)) used.add(column)
    }),
  )
  return [...used].toSorted((one, other) => one - other)
}

/** The columns that show, by their number in the sheet. */
export function columnsOf(sheet: WorkSheet): number[] {
  const columns = columnsBySheet.get(sheet) ?? findColumns(dataOf(sheet))
  columnsBySheet.set(sheet, columns)
  return columns
}
