import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { repackWithin } from '../../../src/shared/packages/repackWithin'
import type { ReaderMessage } from '../readDocument'

const MB = 1024 * 1024
const MAX_BYTES = 100 * MB
const UNPACKED = { entries: 10_000, bytes: 500 * MB, markup: 100 * MB }
/** More would weigh down the agent, which reads a part at a time. */
const MAX_LENGTH = 10_000_000

type Bytes = Uint8Array<ArrayBuffer>

type Reader = (bytes: Bytes, file: string) => Promise<string>

/** The content decides, since many documents bear the name of the other format. */
const newOrOld =
  (format: string, read: Reader): Reader =>
  async (bytes, file) =>
    bytes[0] === 0x50 && bytes[1] === 0x4b
      ? read(bytes, file)
      : (await import('./oldText')).oldText(bytes, format)

const readWord = newOrOld('.docx', async (bytes) => (await import('./wordText')).wordText(bytes))
const readSlides = newOrOld('.pptx', async (_bytes, file) =>
  (await import('./slidesText')).slidesText(file),
)
const readSheets = async (bytes: Bytes) => (await import('./sheetText')).sheetText(bytes)

const READERS: Record<string, Reader> = {
  '.docx': readWord,
  '.doc': readWord,
  '.pptx': readSlides,
  '.ppt': readSlides,
  '.xlsx': readSheets,
  '.xlsm': readSheets,
  '.xls': readSheets,
  '.pdf': async (bytes) => (await import('./pdfText')).pdfText(bytes),
}

async function read(file: string): Promise<string> {
  const content = new Uint8Array(await readFile(file))
  const bytes = content.length > MAX_BYTES ? undefined : await repackWithin(content, UNPACKED)
  if (!bytes) throw new Error('It is too large to read')
  const text = await READERS[path.extname(file).toLowerCase()]!(bytes, file)
  return text.slice(0, MAX_LENGTH)
}

const message: ReaderMessage = await read(process.argv[2]!).then(
  (text) => ({ text }),
  (error: Error) => ({ error: error.message }),
)
process.send!(message, () => process.exit())
