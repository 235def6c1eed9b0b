import { readFile, stat } from 'node:fs/promises'
import { text } from '../tool'
import type { Tool } from '../tool'

export const MAX_TEXT_BYTES = 512 * 1024
const MAX_LINES = 2000

/** A text file whole; fails for anything else. */
export async function readText(file: string, name: string): Promise<string> {
  const stats = await stat(file).catch(() => undefined)
  if (!stats?.isFile()) throw new Error(`No such file: ${name}`)
  if (stats.size > MAX_TEXT_BYTES)
    throw new Error(`Too large to read: ${name} (${stats.size} bytes)`)
  const content = await readFile(file, 'utf8')
  if (content.includes('\0')) throw new Error(`Not a text file: ${name}`)
  return content
}

export const readTool: Tool = {
  name: 'read',
  kind: 'read',
  description: `Read a text file, at most ${MAX_LINES} lines at once.`,
  properties: {
    file_path: text,
    offset: { type: 'number', description: 'The first line to read, counted from 1' },
    limit: { type: 'number', description: 'How many lines to read' },
  },
  required: ['file_path'],
  subject: 'file_path',
  async run({ args: { file_path: name, offset = 1, limit = MAX_LINES }, reach }) {
    const content = await readText(await reach(name, 'read'), name)
    const lines = content.split('\n')
    const end = offset - 1 + Math.min(limit, MAX_LINES)
    if (offset <= 1 && lines.length <= end) return content
    const rest = lines.length > end ? `\n(${lines.length - end} more lines)` : ''
    return lines.slice(offset - 1, end).join('\n') + rest
  },
}
