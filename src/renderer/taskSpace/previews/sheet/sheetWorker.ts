import { read } from '@e965/xlsx'
import type { WorkBook } from '@e965/xlsx'
import { decodeText } from '../../../../shared/text/decodeText'
import { isTextFile } from '../legacy/isTextFile'
import { countFrom1900 } from './countFrom1900'
import type { SheetReply, SheetRequest } from './messages'
import { trimSheet } from './sheetData'
import { describeSheet, readRows } from './readRows'

let book: WorkBook | undefined

const sheetAt = (index: number) => book?.Sheets[book.SheetNames[index]!] ?? {}

function answer(request: SheetRequest): Omit<SheetReply, 'id'> {
  if (request.type === 'rows')
    return { rows: readRows(sheetAt(request.sheet), request.from, request.to) }
  // Only the cells that show get their text, for which they keep their format.
  const options = { dense: true, cellText: false, cellHTML: false, cellNF: true, sheetStubs: true }
  const bytes = new Uint8Array(request.bytes)
  book = isTextFile(bytes)
    ? read(decodeText(bytes), { type: 'string', ...options })
    : read(bytes, { type: 'array', ...options })
  countFrom1900(book)
  for (const sheet of Object.values(book.Sheets)) trimSheet(sheet)
  return { sheets: book.SheetNames.map((name, index) => describeSheet(name, sheetAt(index))) }
}

self.addEventListener('message', ({ data }: MessageEvent<SheetRequest>) => {
  let reply: Omit<SheetReply, 'id'>
  try {
    reply = answer(data)
  } catch (error) {
    reply = { error: String(error) }
  }
  self.postMessage({ ...reply, id: data.id } satisfies SheetReply)
})
