import type { WorkBook } from '@e965/xlsx'
import { decodeText } from '../text/decodeText'
import { dataOf } from './sheetData'

/** Stands in no text. */
const BETWEEN = '\x01'

/** With the paths of what it was packed in, which the reader leaves out of its types. */
type Packed = WorkBook & { cfb?: { FullPaths?: string[] } }

const isUnicode = ({ cfb }: Packed) => cfb?.FullPaths?.some((path) => /\/Workbook$/i.test(path))

/**
 * Until 1997, texts of workbooks were in the encoding of the machine, of which the reader takes each byte
 * for a character. School systems still write such files.
 */
export function decodeOldTexts(book: WorkBook): void {
  if (isUnicode(book)) return
  const sheets = Object.values(book.Sheets)
  const cells = sheets.flatMap((sheet) => dataOf(sheet).flat()).filter((cell) => cell?.t === 's')
  const texts = [...book.SheetNames, ...cells.map((cell) => cell!.v)].join(BETWEEN)
  if (/[^\0-\xff]/.test(texts)) return
  const bytes = Uint8Array.from(texts, (character) => character.charCodeAt(0))
  const decoded = decodeText(bytes).split(BETWEEN)
  const names = decoded.splice(0, book.SheetNames.length)
  book.Sheets = Object.fromEntries(
    names.map((name, index) => [name, book.Sheets[book.SheetNames[index]!]!]),
  )
  book.SheetNames = names
  for (const [index, cell] of cells.entries()) cell!.v = decoded[index]
}
