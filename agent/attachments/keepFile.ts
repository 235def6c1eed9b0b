import { mkdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { WORKSPACE_ROOT } from '../workspace'
import type { Workspace } from '../workspace'

const MAX_NAME_LENGTH = 80

/** A name that every system takes, and that leads nowhere. */
export function plainName(given: string): string {
  const { name, ext } = path.posix.parse(given.replace(/[\p{Cc}<>:"/\\|?*]/gu, '_').trim())
  const plain = name.slice(0, MAX_NAME_LENGTH) + ext.slice(0, MAX_NAME_LENGTH).replace(/[. ]+$/, '')
  return /^[. ]*$/.test(plain) ? 'file' : plain
}

/** False when something of that name is there already. */
async function create(file: string, content: Uint8Array): Promise<boolean> {
  await mkdir(path.dirname(file), { recursive: true })
  return writeFile(file, content, { flag: 'wx' }).then(
    () => true,
    (error: NodeJS.ErrnoException) => {
      if (error.code === 'EEXIST') return false
      throw error
    },
  )
}

/** Puts a file among the attachments, and answers where. The same file sent again stays one. */
export async function keepFile(workspace: Workspace, name: string, bytes: Buffer): Promise<string> {
  const { name: stem, ext } = path.posix.parse(plainName(name))
  for (let number = 1; ; number++) {
    const own = `${WORKSPACE_ROOT}/attachments/${stem}${number > 1 ? `-${number}` : ''}${ext}`
    const file = await workspace.reach(own, 'write')
    if (await create(file, bytes)) return own
    const there = await readFile(file).catch(() => undefined)
    if (there?.equals(bytes)) return own
  }
}
