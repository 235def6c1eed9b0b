/*
 * Copies a file byte for byte as far as the agent is concerned, without reading it as text. Both
 * names go through reach first, and the checks of source and target all come before anything is
 * written.
 */
import { stat } from 'node:fs/promises'
import { copyWhole } from '../../../src/files/copyWhole'
import { text } from '../tool'
import type { Tool } from '../tool'
import { checkReplaceable } from './seenFiles'
import { versionOf } from './versionOf'

const statsOf = (file: string) => stat(file).catch(() => undefined)

export const copyTool: Tool = {
  name: 'copy',
  kind: 'other',
  description:
    'Copy a file of any kind, such as a picture that the user attached, to where it is needed.',
  properties: { from: text, file_path: { ...text, description: 'The name of the copy' } },
  required: ['from', 'file_path'],
  subject: 'from',
  changes: true,
  async run({ args: { from, file_path: name }, turn, reach }) {
    const source = await reach(from, 'read')
    if (!(await statsOf(source))?.isFile()) throw new Error(`No such file: ${from}`)
    const file = await reach(name, 'write')
    // Looked up before the copy, because afterwards the file exists in either case and "created"
    // could no longer be told from "updated".
    const there = await statsOf(file)
    if (there?.isDirectory()) throw new Error(`${name} is a folder; name the copy in it`)
    await checkReplaceable(file, name, turn)
    await copyWhole(source, file)
    turn.file(name, there ? 'updated' : 'created')
    return { text: `Copied: ${name}`, version: await versionOf(file) }
  },
}
