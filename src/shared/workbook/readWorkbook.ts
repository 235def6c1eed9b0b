import { read } from '@e965/xlsx'
import type { WorkBook } from '@e965/xlsx'
import { decodeText } from '../text/decodeText'
import { isTextFile } from '../text/isTextFile'
import { countFrom1900 } from './countFrom1900'
import { addEastAsianDates } from './eastAsianDates'
import { trimSheet } from './sheetData'

/** Cells get their text where it is needed, for which they keep their format. */
const OPTIONS = { dense: true, cellText: false, cellHTML: false, sheetStubs: true }

/** The reader makes its table of formats anew for each workbook, and asks this before it looks one up. */
const FORMATS = {
  get cellNF() {
    addEastAsianDates()
    return true
  },
}

/**
 * A workbook of any format. Its sheets end with their last values. In a text by the name of one, as schools
 * export it, numbers stay as they are written: they may be names, such as "00123".
 */
export function readWorkbook(bytes: Uint8Array): WorkBook {
  const book = isTextFile(bytes)
    ? read(decodeText(bytes), { type: 'string', raw: true, ...OPTIONS })
    : read(bytes, Object.assign(FORMATS, { type: 'array' as const, ...OPTIONS }))
  countFrom1900(book)
  for (const sheet of Object.values(book.Sheets)) trimSheet(sheet)
  return book
}
