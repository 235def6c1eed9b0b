import { parse_zip as parseParts, read } from '@e965/xlsx'
import type { ParsingOptions, WorkBook } from '@e965/xlsx'
import { decodeText } from '../text/decodeText'
import { isTextFile } from '../text/isTextFile'
import { countFrom1900 } from './countFrom1900'
import { decodeOldTexts } from './decodeOldTexts'
import { addLocalFormats } from './localFormats'
import { trimSheet } from './sheetData'
import { spellOut, unpackSpelledOut } from './spellOut'
import type { Parts } from './spellOut'

declare module '@e965/xlsx' {
  /** The package leaves it out of its types. */
  export function parse_zip(parts: Parts, options: ParsingOptions): WorkBook
}

const createOptions = (more: ParsingOptions = {}): ParsingOptions => ({
  ...more,
  dense: true,
  // Cells get their text where it is needed, for which they keep their format.
  cellText: false,
  cellHTML: false,
  sheetStubs: true,
  /** The reader makes its table of formats anew for each workbook, and asks this before it looks one up. */
  get cellNF() {
    addLocalFormats()
    return true
  },
})

const isPackage = ([first, second]: Uint8Array) => first === 0x50 && second === 0x4b

function parse(bytes: Uint8Array): WorkBook {
  if (isTextFile(bytes))
    return read(spellOut(decodeText(bytes)), createOptions({ type: 'string', raw: true }))
  if (isPackage(bytes)) return parseParts(unpackSpelledOut(bytes), createOptions())
  const book = read(bytes, createOptions({ type: 'array', bookFiles: true }))
  decodeOldTexts(book, bytes)
  return book
}

/**
 * A workbook of any format. Its sheets end with their last values. In a text by the name of one, as schools
 * export it, numbers stay as they are written: they may be names, such as "00123".
 */
export function readWorkbook(bytes: Uint8Array): WorkBook {
  const book = parse(bytes)
  countFrom1900(book)
  for (const sheet of Object.values(book.Sheets)) trimSheet(sheet)
  return book
}
