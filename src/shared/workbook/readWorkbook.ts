import { read } from '@e965/xlsx'
import type { WorkBook } from '@e965/xlsx'
import { decodeText } from '../text/decodeText'
import { isTextFile } from '../text/isTextFile'
import { countFrom1900 } from './countFrom1900'
import { trimSheet } from './sheetData'

/** Cells get their text where it is needed, for which they keep their format. */
const OPTIONS = { dense: true, cellText: false, cellHTML: false, cellNF: true, sheetStubs: true }

/** A workbook of any format, also a text by the name of one. Its sheets end with their last values. */
export function readWorkbook(bytes: Uint8Array): WorkBook {
  const book = isTextFile(bytes)
    ? read(decodeText(bytes), { type: 'string', ...OPTIONS })
    : read(bytes, { type: 'array', ...OPTIONS })
  countFrom1900(book)
  for (const sheet of Object.values(book.Sheets)) trimSheet(sheet)
  return book
}
