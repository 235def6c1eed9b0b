/*
 * Finds a file that a relative path names in a task's local workspace, and gives undefined for
 * whatever does not lead to one.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import { isBelow } from '../../../files/isWithin'
import { getShell } from '../../../shell'
import { isInsideRoot } from '../system/insideRoot'
import { resolveSessionWorkspace } from './sessionWorkspace'

/** An existing file of a task's local workspace. */
export function resolveLocalTaskPath(taskId: string, filePath: string): string | undefined {
  if (!taskId || !filePath || path.isAbsolute(filePath)) return undefined
  // Both workspace/out/a.txt and out/a.txt become out/a.txt; workspace alone leaves nothing and is
  // refused below.
  const relative = filePath.replace(/\\/g, '/').replace(/^\/?workspace(\/|$)/, '')
  if (!relative) return undefined
  try {
    const root = path.resolve(resolveSessionWorkspace(getShell().paths.userData, taskId))
    const target = path.resolve(root, relative)
    const isThere = isBelow(root, target) && existsSync(target)
    return isThere && isInsideRoot(root, target) ? target : undefined
  } catch {
    // A task id that can't be a folder name, such as two dots, throws while the root is resolved
    // and ends here.
    return undefined
  }
}
