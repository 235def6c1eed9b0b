import { existsSync } from 'node:fs'
import { writeWhole } from '../../src/files/writeWhole'
import type { Turn } from '../types'
import { withTool } from '../updates'
import { writeFile } from './writeFile'

/** The tool of agents takes text alone. */
async function writeBytes(turn: Turn, name: string, content: Buffer): Promise<void> {
  const path = turn.workspace.nameOf(name)
  const call = {
    name: 'write',
    title: path,
    kind: 'edit',
    path,
    input: { file_path: path },
  } as const
  await withTool(turn, call, async () => {
    const file = await turn.workspace.reach(name, 'write')
    const event = existsSync(file) ? 'updated' : 'created'
    writeWhole(file, content, { isDocument: true })
    turn.file(path, event)
    return { value: undefined, text: `Written: ${path}` }
  })
}

/** Lays one file of every kind into the workspace. */
export async function laySamples(turn: Turn): Promise<void> {
  // Made when asked for: nobody else has to wait for what makes them.
  const { makeSamples } = await import('./samples')
  for (const [name, content] of Object.entries(await makeSamples())) {
    const file = `samples/${name}`
    if (typeof content === 'string') await writeFile(turn, file, content)
    else await writeBytes(turn, file, content)
  }
}
