/*
 * Replaces a passage in a file and leaves the bytes around it as they are. File, passage and
 * replacement become strings with one character for each byte; replaceIn compares them with plain
 * line ends and then puts the file's own ends back. Nothing is written until the number of matches
 * has been checked.
 */
import { writeWhole } from '../../../src/files/writeWhole'
import { findEncoding } from '../../../src/shared/text/decodeText'
import { text } from '../tool'
import type { Tool } from '../tool'
import { readWhole } from './readTool'
import { versionOf } from './versionOf'

/** A text by its bytes, so that all that isn't replaced stays as it is, marks and damage included. */
const byBytes = (text: string) => Buffer.from(text).toString('latin1')

const LINE_END_RE = /\r?\n/g
const withPlainEnds = (text: string) => text.replace(LINE_END_RE, '\n')

/** Agents end lines in one way, while a file may mix them: each line of it keeps its own end. */
function replaceIn(content: string, passage: string, replacement: string) {
  const ends = content.match(LINE_END_RE) ?? []
  const old = withPlainEnds(passage)
  const parts = withPlainEnds(content).split(old)
  const count = parts.length - 1
  const lineCount = old.split('\n').length - 1
  let line = 0
  // Here line counts the ends used so far. In 'a\nb\r\nc\r\nd', with 'b\nc' to become 'c\nb', the
  // first part takes end 0, the replacement end 1 and the last part end 2, which gives
  // 'a\nc\r\nb\r\nd'.
  const changed = parts.map((part, index) => {
    const kept = part.replace(/\n/g, () => ends[line++]!)
    if (index === count) return kept
    // New lines end as the line does in which the passage begins. After the last end of the file
    // its first one serves, and \n where it has none.
    const lineEnd = ends[line] ?? ends[0] ?? '\n'
    line += lineCount
    return kept + replacement.replace(LINE_END_RE, lineEnd)
  })
  return { count, changed: changed.join('') }
}

async function readBytes(file: string, name: string): Promise<string> {
  const bytes = await readWhole(file, name)
  // Bytes of no known encoding count as UTF-8, so a damaged text can still be edited.
  const encoding = findEncoding(bytes) ?? 'utf-8'
  if (encoding === 'utf-8') return bytes.toString('latin1')
  throw new Error(`${name} is in ${encoding}, and only UTF-8 can be edited. Write the file anew.`)
}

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
    const content = await readBytes(file, name)
    const { count, changed } = replaceIn(content, byBytes(passage), byBytes(replacement))
    // An empty passage would split the text between its characters and seem to be found many
    // times, so it is refused by itself.
    if (!passage || count === 0) throw new Error(`The old passage is not in ${name}`)
    if (count > 1 && !all)
      throw new Error(`The old passage is in ${name} ${count} times; give more of it`)
    writeWhole(file, Buffer.from(changed, 'latin1'), { isDocument: true })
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
