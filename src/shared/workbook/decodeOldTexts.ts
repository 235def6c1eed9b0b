import type { WorkBook } from '@e965/xlsx'
import { cfbReadStream, viewOf } from '../legacyWord/compoundFile'
import { decodeText } from '../text/decodeText'
import { dataOf } from './sheetData'

/** Stands in no text. */
const BETWEEN = '\x01'

const CODE_PAGE = 0x42
/** By their numbers. That of Western Windows is no use, since some programs name it whatever they write. */
const ENCODINGS: Record<number, string | undefined> = {
  932: 'shift_jis',
  936: 'gb18030',
  949: 'euc-kr',
  950: 'big5',
  1250: 'windows-1250',
  1251: 'windows-1251',
  10000: 'macintosh',
  32768: 'macintosh',
}

/** With the paths of what it was packed in, which the reader leaves out of its types. */
type Packed = WorkBook & { cfb?: { FullPaths?: string[] } }

const isUnicode = ({ cfb }: Packed) => cfb?.FullPaths?.some((path) => /\/Workbook$/i.test(path))

/** What the file itself names. */
function findEncoding(records: Uint8Array): string | undefined {
  const view = viewOf(records)
  for (let at = 0; at + 6 <= records.length; at += 4 + view.getUint16(at + 2, true))
    if (view.getUint16(at, true) === CODE_PAGE) return ENCODINGS[view.getUint16(at + 4, true)]
  return undefined
}

/** Most of their special letters stand alone, whereas a Chinese character takes two bytes. */
function isWestern(texts: string): boolean {
  const special = texts.match(/[\x80-\xff]+/g) ?? []
  return special.filter(({ length }) => length === 1).length > special.length / 2
}

/**
 * Until 1997, texts of workbooks were in the encoding of the machine, of which the reader takes each byte
 * for a character. School systems still write such files.
 */
export function decodeOldTexts(book: WorkBook, file: Uint8Array): void {
  if (isUnicode(book)) return
  const sheets = Object.values(book.Sheets)
  const cells = sheets.flatMap((sheet) => dataOf(sheet).flat()).filter((cell) => cell?.t === 's')
  const texts = [...book.SheetNames, ...cells.map((cell) => cell!.v)].join(BETWEEN)
  if (/[^\0-\xff]/.test(texts)) return
  const bytes = Uint8Array.from(texts, (character) => character.charCodeAt(0))
  const named = findEncoding(cfbReadStream(file, 'Book') ?? file)
  const encoding = named ?? (isWestern(texts) ? 'windows-1252' : undefined)
  const decoded = decodeText(bytes, encoding).split(BETWEEN)
  const names = decoded.splice(0, book.SheetNames.length)
  book.Sheets = Object.fromEntries(
    names.map((name, index) => [name, book.Sheets[book.SheetNames[index]!]!]),
  )
  book.SheetNames = names
  for (const [index, cell] of cells.entries()) cell!.v = decoded[index]
}
