/*
 * Runs a worker that holds the parsed workbook and turns its messages into promises. Each question
 * gets a number, under which its resolver waits until the reply with the same number arrives.
 * Opening is the first question, and the sheets it returns come with functions to read rows and to
 * end the worker.
 */
import type { Row, Sheet, SheetReply, SheetRequest } from './messages'

export interface Workbook {
  sheets: Sheet[]
  readRows(sheet: number, from: number, to: number): Promise<Row[]>
  close(): void
}

/**
 * Omit on the whole union would keep only the keys its members share; inferring Request first
 * applies it to each member.
 */
type Question = SheetRequest extends infer Request
  ? Request extends { id: number }
    ? Omit<Request, 'id'>
    : never
  : never

/**
 * Reads a workbook beside the page, which gets only the rows that it shows.
 * @param abandoned ends the reading at once, which may take long
 */
export async function openWorkbook(bytes: ArrayBuffer, abandoned: AbortSignal): Promise<Workbook> {
  const worker = new Worker(new URL('./sheetWorker.ts', import.meta.url), { type: 'module' })
  const waiting = new Map<number, (reply: SheetReply) => void>()
  let lastId = 0

  worker.addEventListener('message', ({ data }: MessageEvent<SheetReply>) => {
    waiting.get(data.id)?.(data)
    waiting.delete(data.id)
  })
  const fail = (error: string) => {
    // An error event names no question, so it answers all that wait.
    for (const [id, resolve] of waiting) resolve({ id, error })
  }
  worker.addEventListener('error', ({ message }) => fail(message))
  const leave = () => fail('Closed')
  abandoned.addEventListener('abort', leave)

  async function ask(question: Question, transfer: Transferable[] = []): Promise<SheetReply> {
    const id = ++lastId
    // The resolver is stored before the message is posted, so a reply finds it.
    const reply = new Promise<SheetReply>((resolve) => waiting.set(id, resolve))
    worker.postMessage({ ...question, id }, transfer)
    const { error, ...rest } = await reply
    if (error) throw new Error(error)
    return rest
  }

  try {
    // The buffer is transferred, not copied: the caller can't read it afterwards.
    const { sheets = [] } = await ask({ type: 'open', bytes }, [bytes])
    abandoned.removeEventListener('abort', leave)
    return {
      sheets,
      readRows: async (sheet, from, to) =>
        (await ask({ type: 'rows', sheet, from, to })).rows ?? [],
      close: () => worker.terminate(),
    }
  } catch (error) {
    worker.terminate()
    throw error
  }
}
