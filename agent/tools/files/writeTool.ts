/*
 * Writes a whole file in an order that matters: resolve the path, take the old text, check that
 * the agent may replace it, and only then write. The old text also decides between created and
 * updated, and goes into the diff shown to the user.
 */
import { readFile, stat } from 'node:fs/promises'
import { writeWhole } from '../../../src/files/writeWhole'
import { decodeText } from '../../../src/shared/text/decodeText'
import { text } from '../tool'
import type { Tool } from '../tool'
import { checkReplaceable } from './seenFiles'
import { versionOf } from './versionOf'

const MAX_SHOWN_BYTES = 512 * 1024

/** What stood there before; nothing for what would weigh down the conversation that shows it. */
async function textBefore(file: string): Promise<string | undefined> {
  const stats = await stat(file).catch(() => undefined)
  if (!stats) return undefined
  // A file over 524,288 bytes yields '' and not undefined, so it still counts as existing.
  return stats.size > MAX_SHOWN_BYTES ? '' : decodeText(await readFile(file))
}

export const writeTool: Tool = {
  name: 'write',
  kind: 'edit',
  description: 'Create a text file, or replace the whole content of one that you have read.',
  properties: { file_path: text, content: text },
  required: ['file_path', 'content'],
  subject: 'file_path',
  changes: true,
  async run({ args: { file_path: name, content }, turn, reach }) {
    const file = await reach(name, 'write')
    const oldText = await textBefore(file)
    // Also of a long file nothing is known here.
    if (!oldText || oldText !== content) await checkReplaceable(file, name, turn)
    writeWhole(file, content, { isDocument: true })
    turn.file(name, oldText === undefined ? 'created' : 'updated')
    const diff = { path: name, newText: content, ...(oldText !== undefined && { oldText }) }
    // Taken after the write, so that the agent's next write finds its own version and passes.
    return { text: `Written: ${name}`, diff, version: await versionOf(file) }
  },
}
