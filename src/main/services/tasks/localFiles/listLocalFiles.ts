import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import {
  LISTING_MAX_DEPTH,
  LOCAL_LISTING_MAX_FILES,
  LOCAL_UNLISTED_FOLDERS,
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

/** The regular files below a folder. Links are neither listed nor followed. */
export async function listLocalFiles({
  workspaceRoot,
  dirPath,
  maxDepth = LISTING_MAX_DEPTH - 1,
  maxEntries = LOCAL_LISTING_MAX_FILES,
  excludeTopDirs = [],
}: Listing): Promise<SandboxFileMeta[]> {
  const top = resolveInside(workspaceRoot, dirPath)
  const excluded = top === path.resolve(workspaceRoot) ? excludeTopDirs : []
  const files: SandboxFileMeta[] = []

  async function visit(folder: string, listed: string, depth: number): Promise<void> {
    const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
    for (const entry of entries) {
      if (files.length >= maxEntries) return
      const file = path.join(folder, entry.name)
      const name = path.posix.join(listed, entry.name)
      if (entry.isDirectory()) {
        const isLeftOut =
          LOCAL_UNLISTED_FOLDERS.has(entry.name) || (depth === 0 && excluded.includes(entry.name))
        if (!isLeftOut && depth < maxDepth) await visit(file, name, depth + 1)
      } else if (entry.isFile()) {
        const stats = await stat(file).catch(() => undefined)
        if (stats)
          files.push({
            path: name,
            modifiedTime: stats.mtime.toISOString(),
            size: String(stats.size),
          })
      }
    }
  }
  await visit(top, dirPath, 0)
  return files
}
