import path from 'node:path'
import { homeFolders } from '../../home/homeFolders'
import { isInsideRoot } from '../../system/insideRoot'

/** Where a path of the page leads: into the task's folder, or to the plans of agents. */
export function resolveTaskFile(folder: string, filePath: string): string | undefined {
  const given = String(filePath ?? '').replaceAll('\\', '/')
  // A single name with a slash before it means the task's folder.
  const file = path.resolve(folder, given.replace(/^\/(?=[^/]*$)/, ''))
  const roots = [folder, homeFolders.plans()]
  return file === folder || roots.some((root) => isInsideRoot(root, file)) ? file : undefined
}
