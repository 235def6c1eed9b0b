import { writeWhole } from '../../../src/files/writeWhole'
import { text } from '../tool'
import type { Tool } from '../tool'
import { readText } from './readTool'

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
    const { file_path: name, old_string: before, new_string: after, replace_all: all } = args
    const file = await reach(name, 'write')
    const parts = (await readText(file, name)).split(before)
    if (!before || parts.length < 2) throw new Error(`The old passage is not in ${name}`)
    if (parts.length > 2 && !all)
      throw new Error(`The old passage is in ${name} ${parts.length - 1} times; give more of it`)
    writeWhole(file, parts.join(after), { isDocument: true })
    turn.file(name, 'updated')
    return {
      text: `Changed: ${name}`,
      diff: { path: name, oldText: before, newText: after },
    }
  },
}
