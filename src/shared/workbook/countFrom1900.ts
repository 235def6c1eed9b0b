import { SSF } from '@e965/xlsx'
import type { WorkBook } from '@e965/xlsx'
import { dataOf } from './sheetData'

/** The days between the beginnings of both calendars that a workbook may count in. */
const DAYS_TO_1904 = 1462
/** Such as "[h]:mm", which counts hours and begins on no day. */
const DURATION_RE = /\[[hms]+\]/i

const isDate = (format: unknown) =>
  typeof format === 'string' && SSF.is_date(format) && !DURATION_RE.test(format)

/** Workbooks of older Macs count their days from 1904, whereas dates are written out as if from 1900. */
export function countFrom1900({ Workbook, Sheets }: WorkBook): void {
  if (!Workbook?.WBProps?.date1904) return
  for (const sheet of Object.values(Sheets))
    for (const row of dataOf(sheet))
      for (const cell of row ?? [])
        if (cell?.t === 'n' && isDate(cell.z)) cell.v = Number(cell.v) + DAYS_TO_1904
}
