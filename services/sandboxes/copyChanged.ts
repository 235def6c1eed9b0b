import { cp, link, lstat } from 'node:fs/promises'
import path from 'node:path'

/** Copies a folder; a file that is as it was in an earlier copy takes no time and no space again. */
export async function copyChanged(from: string, to: string, earlier?: string): Promise<void> {
  async function isChanged(source: string, target: string): Promise<boolean> {
    if (!earlier) return true
    const kept = path.join(earlier, path.relative(from, source))
    const [now, before] = await Promise.all([lstat(source), lstat(kept).catch(() => undefined)])
    const isSame =
      now.isFile() &&
      before?.isFile() &&
      now.size === before.size &&
      now.mtime.getTime() === before.mtime.getTime()
    if (!isSame) return true
    return link(kept, target).then(
      () => false,
      () => true,
    )
  }
  // Links stay what they are; followed, they would lead into the folder that is copied.
  const options = { recursive: true, verbatimSymlinks: true, preserveTimestamps: true }
  await cp(from, to, { ...options, filter: isChanged })
}
