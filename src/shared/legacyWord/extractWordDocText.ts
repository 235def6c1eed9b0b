import { cfbReadStream } from './compoundFile'

const WORD_97 = 0xa5ec
const PIECE_MAX = 0x100000
const TEXT_MAX = 10_000_000
const LEAST_LENGTH = 0x1aa

/** Turns Word's own marks into the breaks that they stand for, and drops the others. */
export const cleanExtractedDocText = (text: string): string =>
  text
    .replaceAll('\u0007', '\t')
    .replace(/\r\n|[\r\v]/g, '\n')
    // eslint-disable-next-line no-control-regex
    .replace(/[\u0000-\u0008\u000c\u000e-\u001f]/g, '')

const viewOf = ({ buffer, byteOffset, length }: Uint8Array) =>
  new DataView(buffer, byteOffset, length)

/** Where the table of the text's pieces lies, and how long it is. */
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

/** The text of a Word 97 document; empty when the file is none that can be read. */
export function extractWordDocText(bytes: Uint8Array): string {
  const document = cfbReadStream(bytes, 'WordDocument')
  if (!document || document.length < LEAST_LENGTH) return ''
  const header = viewOf(document)
  if (header.getUint16(0, true) !== WORD_97) return ''
  const tableBytes = cfbReadStream(bytes, header.getUint16(0xa, true) & 0x200 ? '1Table' : '0Table')
  const start = header.getUint32(0x1a2, true)
  const end = start + header.getUint32(0x1a6, true)
  if (!tableBytes || end === start || end > tableBytes.length) return ''
  const table = viewOf(tableBytes)
  const pieces = findPieces(table, start, end)
  if (!pieces || pieces.start + pieces.length > tableBytes.length) return ''

  const count = Math.floor((pieces.length - 4) / 12)
  const decoders = { latin: new TextDecoder('latin1'), wide: new TextDecoder('utf-16le') }
  let text = ''
  for (let piece = 0; piece < count && text.length < TEXT_MAX; piece++) {
    const position = (index: number) => table.getUint32(pieces.start + index * 4, true)
    const length = position(piece + 1) - position(piece)
    if (length <= 0 || length > PIECE_MAX) continue
    const place = table.getUint32(pieces.start + (count + 1) * 4 + piece * 8 + 2, true)
    const offset = place & 0x3fffffff
    const isNarrow = (place & 0x40000000) !== 0
    const from = isNarrow ? offset >> 1 : offset
    const part = document.subarray(from, from + (isNarrow ? length : length * 2))
    text += cleanExtractedDocText(decoders[isNarrow ? 'latin' : 'wide'].decode(part))
  }
  return text.slice(0, TEXT_MAX)
}
