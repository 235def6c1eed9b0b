import { realpathSync } from 'node:fs'
import path from 'node:path'
import { isBelow } from '../../../files/isWithin'

/** Of what is not there yet, the part that is there counts. */
function realPath(given: string): string {
  try {
    return realpathSync(given)
  } catch {
    const folder = path.dirname(given)
    return folder === given ? given : path.join(realPath(folder), path.basename(given))
  }
}

/** Judges by the real paths, so that a link can't lead out of the folder; the folder itself is not inside. */
export const isInsideRoot = (root: string, target: string): boolean =>
  isBelow(realPath(path.resolve(root)), realPath(path.resolve(target)))
