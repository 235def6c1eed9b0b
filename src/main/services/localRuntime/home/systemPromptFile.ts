import path from 'node:path'
import { writeIfChanged } from './writeIfChanged'

export const AGENTS_MD_MAX_BYTES = 65_536

/** The agent reads there what it is told beside the user's messages. Answers whether it was new. */
export function writeExpertAgentsMd({ cwd, content }: { cwd: string; content: string }): boolean {
  return writeIfChanged(path.join(cwd, 'AGENTS.md'), content)
}
