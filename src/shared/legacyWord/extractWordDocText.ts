import { readEquation } from '../word/writeEquations'
import { cfbReadStream, viewOf } from './compoundFile'
import { BOXES, markTickBoxes } from './markTickBoxes'

const WORD_97 = 0xa5ec
const PIECE_MAX = 0x100000
const TEXT_MAX = 10_000_000
const LEAST_LENGTH = 0x1aa

/** Between the marks that begin a field, its result, and what follows it. */
// eslint-disable-next-line no-control-regex
const FIELD_RE = /\x13([^\x13-\x15]*)[\x14\x15]/g

/** Boxes of forms, texts to be clicked, and lists, of which nothing but their name is known. */
const SHOWN_RE = /^\s*(?:FORMCHECKBOX|(?:MACRO|GOTO)BUTTON\s+\S+|(?=FORMDROPDOWN))\s*(.*)/i

function readField(code: string): string {
  const [, shown = ''] = SHOWN_RE.exec(code) ?? []
  return readEquation(code) ?? BOXES[shown] ?? shown
}

/** Turns Word's own marks into the breaks that they stand for, and drops the others, and what fields are made of. */
const cleanExtractedDocText = (text: string): string =>
  text
    .replace(FIELD_RE, (_field, code) => readField(code))
    .replaceAll('\u0007', '\t')
    .replace(/\r\n|[\r\v]/g, '\n')
    // eslint-disable-next-line no-control-regex
    .replace(/[\u0000-\u0008\u000c\u000e-\u001f]/g, '')

/** A part of the text, as far as the document tells. */
interface Piece {
  /** In characters. */
  length: number
  start: number
  /** One byte for each character. */
  isNarrow: boolean
}

/** Where the list of the text's pieces lies, and how long it is. */
function findPieces(table: DataView, start: number, end: number) {
  for (let at = start; at + 3 <= end;) {
    const kind = table.getUint8(at)
    if (kind === 1) at += 3 + table.getUint16(at + 1, true)
    else if (kind === 2 && at + 5 <= end)
      return { start: at + 5, length: table.getUint32(at + 1, true) }
    else return undefined
  }
  return undefined
}

/** First the places of all pieces in the text, then a record for each with its place in the file. */
function* readPieces(table: DataView, list: { start: number; length: number }): Generator<Piece> {
  const count = Math.floor((list.length - 4) / 12)
  const positionOf = (piece: number) => table.getUint32(list.start + piece * 4, true)
  const records = list.start + (count + 1) * 4
  for (let piece = 0; piece < count; piece++) {
    const place = table.getUint32(records + piece * 8 + 2, true)
    const isNarrow = (place & 0x40000000) !== 0
    const offset = place & 0x3fffffff
    const length = positionOf(piece + 1) - positionOf(piece)
    yield { length, start: isNarrow ? offset >> 1 : offset, isNarrow }
  }
}

/** The stream that says where the text lies in the document. */
function openTable(file: Uint8Array, header: DataView) {
  const bytes = cfbReadStream(file, header.getUint16(0xa, true) & 0x200 ? '1Table' : '0Table')
  const start = header.getUint32(0x1a2, true)
  const end = start + header.getUint32(0x1a6, true)
  if (!bytes || end === start || end > bytes.length) return undefined
  const table = viewOf(bytes)
  const list = findPieces(table, start, end)
  return list && list.start + list.length <= bytes.length ? { bytes, table, list } : undefined
}

/** The text of a Word 97 document; empty when the file is none that can be read. */
export function extractWordDocText(bytes: Uint8Array): string {
  const document = cfbReadStream(bytes, 'WordDocument')
  if (!document || document.length < LEAST_LENGTH) return ''
  const header = viewOf(document)
  const found = header.getUint16(0, true) === WORD_97 ? openTable(bytes, header) : undefined
  if (!found) return ''
  markTickBoxes(bytes, document, found.bytes)

  const narrow = new TextDecoder('latin1')
  const wide = new TextDecoder('utf-16le')
  let text = ''
  for (const { length, start, isNarrow } of readPieces(found.table, found.list)) {
    if (length <= 0 || length > PIECE_MAX) continue
    const part = document.subarray(start, start + (isNarrow ? length : length * 2))
    text += (isNarrow ? narrow : wide).decode(part)
    if (text.length >= TEXT_MAX) break
  }
  return cleanExtractedDocText(text.slice(0, TEXT_MAX))
}
