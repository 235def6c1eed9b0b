/*
 * Walks the given folders and picks the files that an archive may hold. One result object is
 * shared by the whole run: visiting a folder passes its files on for checking and enters
 * subfolders as deep as the root allows. The budget is therefore common to all roots, and earlier
 * ones use it first. Folders that cannot be read are noted in the result, and the walk goes on.
 */
import { readdirSync, statSync } from 'node:fs'
import type { Dirent, Stats } from 'node:fs'
import path from 'node:path'

/** A folder to collect from. */
export interface LogArchiveRoot {
  absDir: string
  /** The folder's name inside the archive. */
  zipPrefix: string
  extensions?: string[]
  /** Levels to walk, the root being the first. */
  maxDepth?: number
  maxFileBytes?: number
}

export interface CollectedFile {
  absPath: string
  zipPath: string
  /**
   * The size when the file was collected; a log may grow before it is packed.
   */
  size: number
  mtimeMs: number
}

export interface Collection {
  files: CollectedFile[]
  totalBytes: number
  skippedByAge: number
  skippedBySize: number
  skippedByBudget: number
  skippedByType: number
  rootErrors: Array<{ dir: string; error: string }>
}

interface CollectLimits {
  maxAgeDays?: number
  maxFileBytes?: number
  maxTotalBytes?: number
  now?: number
}

const MIB = 1024 * 1024
const DAY_MS = 24 * 60 * 60 * 1000

/** Takes files root by root until the limits are reached, and counts what it leaves. */
export function collectLogFiles(roots: LogArchiveRoot[], limits: CollectLimits = {}): Collection {
  const { maxAgeDays = 7, maxTotalBytes = 200 * MIB, now = Date.now() } = limits
  // With no age limit every time lies after the cutoff, so the comparison needs no special case.
  const cutoff = maxAgeDays > 0 ? now - maxAgeDays * DAY_MS : -Infinity
  const found: Collection = {
    files: [],
    totalBytes: 0,
    skippedByAge: 0,
    skippedBySize: 0,
    skippedByBudget: 0,
    skippedByType: 0,
    rootErrors: [],
  }

  function take(root: LogArchiveRoot, absPath: string, zipPath: string): void {
    // An empty list counts as none given and also means '.log'.
    const extensions = root.extensions?.length ? root.extensions : ['.log']
    // The root's own limit goes before the general one, and 0 in either switches the check off.
    const limit = root.maxFileBytes ?? limits.maxFileBytes ?? 50 * MIB
    // Only the path is put in lower case, so the endings of a root must be given in lower case.
    if (!extensions.some((ending) => absPath.toLowerCase().endsWith(ending)))
      return void found.skippedByType++
    let stats: Stats
    try {
      // The file may have been moved or deleted since its folder was listed.
      stats = statSync(absPath)
    } catch {
      return void found.rootErrors.push({ dir: absPath, error: 'stat failed' })
    }
    const { size, mtimeMs } = stats
    // The checks exclude one another, so a file is counted under the first reason that applies:
    // one both old and too large counts as old.
    if (mtimeMs < cutoff) found.skippedByAge++
    else if (limit > 0 && size > limit) found.skippedBySize++
    else if (maxTotalBytes > 0 && found.totalBytes + size > maxTotalBytes) found.skippedByBudget++
    else {
      found.files.push({ absPath, zipPath, size, mtimeMs })
      // Only taken files use up the budget, so a smaller file can still fit after a large one was
      // skipped.
      found.totalBytes += size
    }
  }

  function visit(root: LogArchiveRoot, folder: string, zipFolder: string, level: number): void {
    let entries: Dirent[]
    try {
      entries = readdirSync(folder, { withFileTypes: true })
    } catch (error) {
      // A missing root ends up here as well, so callers need not check that a folder exists.
      found.rootErrors.push({ dir: folder, error: (error as Error).message })
      return
    }
    for (const entry of entries) {
      const absPath = path.join(folder, entry.name)
      const zipPath = `${zipFolder}/${entry.name}`
      // Files count at the level of their folder; a depth of 0 or none leaves just those directly
      // in the root.
      if (entry.isFile()) take(root, absPath, zipPath)
      else if (entry.isDirectory() && level < (root.maxDepth || 1))
        visit(root, absPath, zipPath, level + 1)
    }
  }

  for (const root of roots) visit(root, root.absDir, root.zipPrefix, 1)
  return found
}
