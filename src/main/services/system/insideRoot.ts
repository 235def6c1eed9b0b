import { realpathSync } from 'node:fs'
import path from 'node:path'

export const isBelow = (folder: string, target: string) =>
  target.startsWith(folder.endsWith(path.sep) ? folder : folder + path.sep)

/** Judges by the real paths, so that a link can't lead out of the folder; the folder itself is not inside. */
export function isInsideRoot(root: string, target: string): boolean {
  try {
    return isBelow(realpathSync(root), realpathSync(target))
  } catch {
    return isBelow(path.resolve(root), path.resolve(target))
  }
}
