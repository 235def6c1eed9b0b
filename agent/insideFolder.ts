import { lstat, readlink, realpath } from 'node:fs/promises'
import path from 'node:path'
import { isWithin } from '../src/files/isWithin'

/** Where a path leads, also one whose last parts don't exist yet. */
export async function realPathOf(target: string): Promise<string> {
  try {
    return await realpath(target)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
    const parent = await realPathOf(path.dirname(target))
    const own = path.join(parent, path.basename(target))
    // A link to a file that is still missing would be written through.
    const isLink = (await lstat(own).catch(() => undefined))?.isSymbolicLink()
    return isLink ? realPathOf(path.resolve(parent, await readlink(own))) : own
  }
}

/** The real path of something in a folder; fails for what lies outside, also when a link leads there. */
export async function insideFolder(folder: string, relative: string): Promise<string> {
  const root = await realPathOf(path.resolve(folder))
  const target = await realPathOf(path.resolve(root, relative))
  if (isWithin(root, target)) return target
  throw new Error(`Outside the workspace: ${relative}`)
}
