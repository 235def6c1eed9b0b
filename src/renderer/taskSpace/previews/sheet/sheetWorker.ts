/*
 * Parses the workbook off the page's thread and keeps it, so that later requests for rows need
 * only a sheet's index. An open request must come first, and a further one replaces the book.
 */
import type { WorkBook } from '@e965/xlsx'
import { readWorkbook } from '../../../../shared/workbook/readWorkbook'
import type { SheetReply, SheetRequest } from './messages'
import { describeSheet, readRows } from './readRows'

let book: WorkBook | undefined

const sheetAt = (index: number) => book?.Sheets[book.SheetNames[index]!] ?? {}

function answer(request: SheetRequest): Omit<SheetReply, 'id'> {
  if (request.type === 'rows')
    return { rows: readRows(sheetAt(request.sheet), request.from, request.to) }
  book = readWorkbook(new Uint8Array(request.bytes))
  return { sheets: book.SheetNames.map((name, index) => describeSheet(name, sheetAt(index))) }
}

self.addEventListener('message', ({ data }: MessageEvent<SheetRequest>) => {
  let reply: Omit<SheetReply, 'id'>
  try {
    reply = answer(data)
  } catch (error) {
    // Failures travel as a reply, so the question with this id still gets its answer.
    reply = { error: String(error) }
  }
  self.postMessage({ ...reply, id: data.id } satisfies SheetReply)
})
