import type { CellObject, WorkSheet } from '@e965/xlsx'

export type Data = (CellObject | undefined)[][]

export const dataOf = (sheet: WorkSheet): Data => (sheet['!data'] as Data | undefined) ?? []

/** A cell that has a format alone, as whole columns often do. */
export const isEmpty = (cell?: CellObject) => !cell || (cell.t === 'z' && !cell.f)

/** Takes the empty cells out of a sheet, so that it ends with its last value. */
export function trimSheet(sheet: WorkSheet): void {
  const data = dataOf(sheet)
  data.forEach((row, number) => {
    if (row) data[number] = row.slice(0, row.findLastIndex((cell) => !isEmpty(cell)) + 1)
  })
  while (data.length > 0 && !data.at(-1)?.length) data.pop()
}
