import type { Dirent } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { visitFolders } from '../../../../files/visitFolders'
import {
  LISTING_MAX_DEPTH,
  LOCAL_LISTING_MAX_FILES,
  LOCAL_UNLISTED_FOLDERS,
  withoutEnvironment,
} from '../../../../shared/artifactPaths'
import type { SandboxFileMeta } from '../../../../shared/hostServices'
import { isInside } from './findFile'

interface Listing {
  workspaceRoot: string
  /** As agents write it, such as "/workspace/out". */
  dirPath: string
  /** Levels of folders below that one. */
  maxDepth?: number
  maxEntries?: number
  /** Folders at the top of the workspace that are left out. */
  excludeTopDirs?: string[]
}

function resolveInside(workspaceRoot: string, dirPath: string): string {
  const root = path.resolve(workspaceRoot)
  const folder = path.resolve(root, dirPath.replace(/^\/?workspace\/?/, ''))
  if (isInside([root], folder)) return folder
  throw new Error(`路径越界：${dirPath} 不在工作区内`)
}

interface Folder {
  place: string
  /** As it is listed. */
  name: string
}

/**
 * The regular files below a folder, the nearest first: whatever is left out of a long list lies deeper.
 * Links are neither listed nor followed, and Python environments are none of a task's output.
 */
export async function listLocalFiles({
  workspaceRoot,
  dirPath,
  maxDepth = LISTING_MAX_DEPTH - 1,
  maxEntries = LOCAL_LISTING_MAX_FILES,
  excludeTopDirs = [],
}: Listing): Promise<SandboxFileMeta[]> {
  const files: SandboxFileMeta[] = []

  async function read(folder: Folder): Promise<Folder[]> {
    if (files.length >= maxEntries) return []
    const entries = withoutEnvironment(
      await readdir(folder.place, { withFileTypes: true }).catch(() => []),
    )
    const inside = ({ name }: Dirent): Folder => ({
      place: path.join(folder.place, name),
      name: path.posix.join(folder.name, name),
    })
    for (const entry of entries.filter((one) => one.isFile())) {
      if (files.length >= maxEntries) return []
      const { place, name } = inside(entry)
      const stats = await stat(place).catch(() => undefined)
      if (!stats) continue
      files.push({ path: name, modifiedTime: stats.mtime.toISOString(), size: String(stats.size) })
    }
    const leftOut = folder.place === path.resolve(workspaceRoot) ? excludeTopDirs : []
    return entries
      .filter((entry) => entry.isDirectory() && !LOCAL_UNLISTED_FOLDERS.has(entry.name))
      .filter(({ name }) => !leftOut.includes(name))
      .map(inside)
  }
  const top = { place: resolveInside(workspaceRoot, dirPath), name: dirPath }
  await visitFolders(top, maxDepth + 1, read)
  return files
}
