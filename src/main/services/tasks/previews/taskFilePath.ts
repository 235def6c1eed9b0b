import path from 'node:path'
import { isBelow } from '../../../../files/isWithin'
import { homeFolders } from '../../home/homeFolders'

/** Where a path of the page leads: into the task's folder, or to the plans of agents. */
export function resolveTaskFile(folder: string, filePath: string): string | undefined {
  const given = String(filePath ?? '').replaceAll('\\', '/')
  // A single name with a slash before it means the task's folder.
  const file = path.resolve(folder, given.replace(/^\/(?=[^/]*$)/, ''))
  const isAllowed = file === folder || isBelow(folder, file) || isBelow(homeFolders.plans(), file)
  return isAllowed ? file : undefined
}
