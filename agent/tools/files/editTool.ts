import { writeWhole } from '../../../src/files/writeWhole'
import { text } from '../tool'
import type { Tool } from '../tool'
import { readText } from './readTool'
import { versionOf } from './versionOf'

export const editTool: Tool = {
  name: 'edit',
  kind: 'edit',
  description:
    'Replace a passage of a text file. The old passage must stand in the file exactly once, unless all are to be replaced.',
  properties: {
    file_path: text,
    old_string: text,
    new_string: text,
    replace_all: { type: 'boolean' },
  },
  required: ['file_path', 'old_string', 'new_string'],
  subject: 'file_path',
  changes: true,
  async run({ args, turn, reach }) {
    const { file_path: name, old_string: passage, new_string: replacement, replace_all: all } = args
    const file = await reach(name, 'write')
    const before = await versionOf(file)
    const parts = (await readText(file, name)).split(passage)
    if (!passage || parts.length < 2) throw new Error(`The old passage is not in ${name}`)
    if (parts.length > 2 && !all)
      throw new Error(`The old passage is in ${name} ${parts.length - 1} times; give more of it`)
    writeWhole(file, parts.join(replacement), { isDocument: true })
    turn.file(name, 'updated')
    // What others have changed beside the passage is still unseen.
    const isSeen = before === turn.seen.get(name)
    return {
      version: isSeen ? await versionOf(file) : undefined,
      text: `Changed: ${name}`,
      diff: { path: name, oldText: passage, newText: replacement },
    }
  },
}
