import { utils } from '@e965/xlsx'
import type { WorkSheet } from '@e965/xlsx'
import { cellText } from '../../../src/shared/workbook/cellText'
import { readWorkbook } from '../../../src/shared/workbook/readWorkbook'
import { dataOf } from '../../../src/shared/workbook/sheetData'

/** Row by row, since a sheet may say that it reaches to its last possible cell. */
function rowsOf(sheet: WorkSheet): string[] {
  const rows: string[] = []
  dataOf(sheet).forEach((cells, index) => {
    const texts = Array.from(cells ?? [], cellText)
    if (texts.some(Boolean)) rows.push(`${index + 1}: ${texts.join(' | ')}`)
  })
  return rows
}

/** Such as a lesson of two hours, whose second one would seem free. */
function joinedCells(sheet: WorkSheet): string[] {
  const ranges = sheet['!merges']?.map((range) => utils.encode_range(range))
  return ranges?.length ? [`Joined cells: ${ranges.join(', ')}`] : []
}

/** Every sheet under its name, each row with its number. */
export function sheetText(bytes: Uint8Array): string {
  const book = readWorkbook(bytes)
  return book.SheetNames.map((name) => {
    const sheet = book.Sheets[name]!
    return [`# ${name}`, ...rowsOf(sheet), ...joinedCells(sheet)].join('\n')
  }).join('\n\n')
}
