import type { TaskTreeNode } from '../../../../shared/hostServices'

export interface TaskFile {
  name: string
  /** From the task's folder, with slashes on every system. */
  path: string
  folders: string[]
  mtime: number
}

const everyFolder = () => true

/** The files of a listing in its order, each folder's contents where the folder stands. */
export function taskFiles(
  entries: TaskTreeNode[] = [],
  enters: (folder: string) => boolean = everyFolder,
  folders: string[] = [],
): TaskFile[] {
  return entries.flatMap(({ name, type, mtime, children }) => {
    if (type === 'file') {
      const path = [...folders, name].join('/')
      return [{ name, path, folders, mtime: typeof mtime === 'number' ? mtime : 0 }]
    }
    return enters(name) ? taskFiles(children, enters, [...folders, name]) : []
  })
}

export const relativePathOf = (filePath: string) => filePath.replace(/^\.\//, '')

export const foldersOf = (filePath: string) =>
  relativePathOf(filePath).replaceAll('\\', '/').split('/').slice(0, -1).filter(Boolean)
