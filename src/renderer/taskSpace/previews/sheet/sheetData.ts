import type { CellObject, WorkSheet } from '@e965/xlsx'

export type Data = (CellObject | undefined)[][]

/** Wider sheets than this show only the columns in which something stands. */
const MAX_COLUMNS = 200

const columnsBySheet = new WeakMap<WorkSheet, number[]>()

export const dataOf = (sheet: WorkSheet): Data => (sheet['!data'] as Data | undefined) ?? []

/** A cell that has a format alone, as whole columns often do. */
const isEmpty = (cell?: CellObject) => !cell || (cell.t === 'z' && !cell.f)

/** Takes the empty cells out of a sheet, so that it ends with its last value. */
export function trimSheet(sheet: WorkSheet): void {
  const data = dataOf(sheet)
  data.forEach((row, number) => {
    if (row) data[number] = row.slice(0, row.findLastIndex((cell) => !isEmpty(cell)) + 1)
  })
  while (data.length > 0 && !data.at(-1)?.length) data.pop()
}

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
