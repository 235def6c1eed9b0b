import type { Dirent } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { listNearestFirst } from '../../../../files/listNearestFirst'
import type { FolderContent } from '../../../../files/listNearestFirst'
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

/** A file or folder. */
interface Place {
  place: string
  /** As it is listed. */
  name: string
}

/**
 * The regular files below a folder, the nearest first. Links are neither listed nor followed, and Python
 * environments are none of a task's output.
 */
export async function listLocalFiles({
  workspaceRoot,
  dirPath,
  maxDepth = LISTING_MAX_DEPTH - 1,
  maxEntries = LOCAL_LISTING_MAX_FILES,
  excludeTopDirs = [],
}: Listing): Promise<SandboxFileMeta[]> {
  async function read(folder: Place): Promise<FolderContent<Place, Place>> {
    const entries = withoutEnvironment(
      await readdir(folder.place, { withFileTypes: true }).catch(() => []),
    )
    const inside = ({ name }: Dirent): Place => ({
      place: path.join(folder.place, name),
      name: path.posix.join(folder.name, name),
    })
    const leftOut = folder.place === path.resolve(workspaceRoot) ? excludeTopDirs : []
    return {
      files: entries.filter((entry) => entry.isFile()).map(inside),
      folders: entries
        .filter((entry) => entry.isDirectory() && !LOCAL_UNLISTED_FOLDERS.has(entry.name))
        .filter(({ name }) => !leftOut.includes(name))
        .map(inside),
    }
  }
  const top = { place: resolveInside(workspaceRoot, dirPath), name: dirPath }
  const listed: SandboxFileMeta[] = []
  for (const { place, name } of await listNearestFirst(
    top,
    { levels: maxDepth + 1, limit: maxEntries },
    read,
  )) {
    const stats = await stat(place).catch(() => undefined)
    if (!stats) continue
    listed.push({ path: name, modifiedTime: stats.mtime.toISOString(), size: String(stats.size) })
  }
  return listed
}
