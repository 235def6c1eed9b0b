import { versionOf } from '../tools/files/versionOf'
import { useTool } from '../tools/useTool'
import type { Turn } from '../types'

/** Whoever talks to the practice agent means the file that they name, whoever wrote it. */
export async function writeFile(turn: Turn, name: string, content: string): Promise<void> {
  const path = turn.workspace.nameOf(name)
  const file = await turn.workspace.reach(path, 'read').catch(() => undefined)
  const version = file && (await versionOf(file))
  if (version) turn.seen.set(path, version)
  await useTool(turn, 'write', { file_path: path, content })
}
