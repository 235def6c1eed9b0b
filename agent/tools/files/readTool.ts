import { readFile, stat } from 'node:fs/promises'
import { decodeText } from '../../../src/shared/text/decodeText'
import type { Picture } from '../../attachments/attachments'
import { pictureType } from '../../attachments/pictureType'
import { isDocument, readDocument } from '../../documents/readDocument'
import type { Turn } from '../../types'
import { text } from '../tool'
import type { Tool } from '../tool'
import { versionOf } from './versionOf'

const MAX_TEXT_BYTES = 20 * 1024 * 1024
/** With which a text in UTF-16 begins; other files with zeros in them are no texts. */
const WIDE_MARKS = new Set(['fffe', 'feff'])
const MAX_LINES = 2000
/** More would fill the memory of many a model at once. */
const MAX_LENGTH = 60_000
/** Some services refuse the whole conversation for a larger one. */
const MAX_PICTURE_BYTES = 3_750_000

async function sizeOf(file: string, name: string): Promise<number> {
  const stats = await stat(file).catch(() => undefined)
  if (!stats?.isFile()) throw new Error(`No such file: ${name}`)
  return stats.size
}

/** A file whole, unless it is too large to be one that an agent works on. */
export async function readWhole(file: string, name: string): Promise<Buffer> {
  const size = await sizeOf(file, name)
  if (size <= MAX_TEXT_BYTES) return readFile(file)
  throw new Error(`Too large to read: ${name} (${size} bytes). Search it for what you need.`)
}

/** The text of a file, in whichever encoding it is; fails for anything else. */
export async function readText(file: string, name: string): Promise<string> {
  const bytes = await readWhole(file, name)
  if (bytes.includes(0) && !WIDE_MARKS.has(bytes.toString('hex', 0, 2)))
    throw new Error(`Not a text file: ${name}`)
  return decodeText(bytes)
}

/** A picture that models can look at; undefined for any other file. */
async function readPicture(file: string, name: string): Promise<Picture | undefined> {
  if (!/\.(?:png|jpe?g|gif|webp)$/i.test(name)) return undefined
  const size = await sizeOf(file, name)
  if (size > MAX_PICTURE_BYTES) throw new Error(`Too large to look at: ${name} (${size} bytes)`)
  const bytes = await readFile(file)
  const mimeType = pictureType(bytes)
  return mimeType ? { mimeType, data: bytes.toString('base64') } : undefined
}

/** What there is to see of a file: a picture or a text. Fails for one that can't be shown. */
export async function showContent(
  file: string,
  name: string,
  turn: Turn,
): Promise<Picture | string> {
  const picture = await readPicture(file, name)
  if (picture) return picture
  if (!isDocument(name)) return readText(file, name)
  await sizeOf(file, name)
  return readDocument(file, turn.signal)
}

/** As many lines as can be taken in at once; of a line that is longer than that, its beginning. */
function fitting([first = '', ...others]: string[]): string[] {
  let length = first.length
  const end = others.findIndex((line) => (length += line.length + 1) > MAX_LENGTH)
  const isCut = first.length > MAX_LENGTH
  return [
    isCut ? `${first.slice(0, MAX_LENGTH)}\n(the line goes on)` : first,
    ...(end < 0 ? others : others.slice(0, end)),
  ]
}

export const readTool: Tool = {
  name: 'read',
  kind: 'read',
  description: `Read a text file, at most ${MAX_LINES} lines at once, the text of a Word, Excel, PowerPoint or PDF document, or look at a picture.`,
  properties: {
    file_path: text,
    offset: { type: 'number', description: 'The first line to read, counted from 1' },
    limit: { type: 'number', description: 'How many lines to read' },
  },
  required: ['file_path'],
  subject: 'file_path',
  async run({ args: { file_path: name, offset = 1, limit = MAX_LINES }, turn, reach }) {
    const file = await reach(name, 'read')
    const version = await versionOf(file)
    const content = await showContent(file, name, turn)
    if (typeof content !== 'string')
      return { text: `A picture: ${name}`, pictures: [content], version }
    const wanted = content.split(/\r?\n/).slice(Math.max(0, offset - 1))
    const shown = fitting(wanted.slice(0, Math.min(limit, MAX_LINES)))
    const rest = wanted.length - shown.length
    const more = rest > 0 ? `\n(${rest} more lines)` : ''
    return { text: shown.join('\n') + more, version }
  },
}
