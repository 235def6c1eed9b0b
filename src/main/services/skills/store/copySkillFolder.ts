import { cp, lstat, readlink, realpath } from 'node:fs/promises'
import path from 'node:path'
import { isBelow } from '../../../../files/isWithin'

/** An absolute link would lead back to where the copy came from. */
async function staysInside(folder: string, link: string): Promise<boolean> {
  if (path.isAbsolute(await readlink(link))) return false
  const target = await realpath(link).catch(() => '')
  return isBelow(await realpath(folder), target)
}

/** Copies a skill without the links that lead out of it: whoever gets the copy would get their targets. */
export async function copySkillFolder(
  from: string,
  to: string,
  isWanted: (name: string) => boolean = () => true,
): Promise<void> {
  async function filter(source: string): Promise<boolean> {
    if (source === from) return true
    if (!isWanted(path.basename(source))) return false
    const stats = await lstat(source)
    return stats.isSymbolicLink()
      ? staysInside(from, source)
      : stats.isFile() || stats.isDirectory()
  }
  await cp(from, to, { recursive: true, verbatimSymlinks: true, filter })
}
