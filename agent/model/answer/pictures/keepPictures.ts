/*
 * Writes pictures that arrive as base64 into the workspace, one after the other, and returns the
 * Markdown that shows them in the same order. Each write runs as a tool call of the turn, so it is
 * reported like other edits.
 */
import { createHash } from 'node:crypto'
import { writeWhole } from '../../../../src/files/writeWhole'
import { pictureType } from '../../../attachments/pictureType'
import { versionOf } from '../../../tools/files/versionOf'
import type { Turn } from '../../../types'
import { withTool } from '../../../updates'

async function keepPicture(turn: Turn, bytes: Buffer): Promise<string> {
  // Bytes of no known type are named as png.
  const format = pictureType(bytes)?.replace('image/', '') ?? 'png'
  // Named by content, so the same picture twice in an answer leads to one name.
  const hash = createHash('sha256').update(bytes).digest('hex').slice(0, 8)
  const name = turn.workspace.nameOf(`picture-${hash}.${format}`)
  return withTool(turn, { name: 'write', title: name, kind: 'edit', path: name }, async () => {
    const file = await turn.workspace.reach(name, 'write')
    writeWhole(file, bytes, { isDocument: true })
    turn.file(name, 'created')
    // The blank line sets the picture apart from the text before it.
    return { value: `\n\n![](${name})`, text: `Written: ${name}`, version: await versionOf(file) }
  })
}

/** Makes files of the pictures in an answer, and a text that shows them. */
export async function keepPictures(turn: Turn, pictures: string[]): Promise<string> {
  const shown: string[] = []
  for (const picture of pictures)
    shown.push(await keepPicture(turn, Buffer.from(picture, 'base64')))
  return shown.join('')
}
