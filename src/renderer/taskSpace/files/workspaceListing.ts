import {
  fileNameOf,
  isArtifactCandidatePath,
  isCoveredByListing,
  normalizeArtifactPath,
} from '../../../shared/artifactPaths'

export interface TaskFileEntry {
  /** "workspace/" and the path inside of it. */
  path: string
  size?: number
  mtime?: number
}

/** What a listing of the workspace says about the paths that turns recorded. */
export function createWorkspaceListing(files: TaskFileEntry[], isLocal: boolean) {
  const byKey = new Map<string, TaskFileEntry>()
  /** The newest first, without what tools leave behind. */
  const byName = new Map<string, { key: string; file: TaskFileEntry }[]>()
  const names = new Set<string>()

  for (const file of files.toSorted((one, other) => (other.mtime ?? 0) - (one.mtime ?? 0))) {
    const key = normalizeArtifactPath(file.path)
    if (!key) continue
    const name = fileNameOf(key)
    names.add(name)
    if (!isArtifactCandidatePath(file.path)) continue
    if (!byKey.has(key)) byKey.set(key, file)
    const alike = byName.get(name)
    if (alike) alike.push({ key, file })
    else byName.set(name, [{ key, file }])
  }

  /** Null when the listing can't tell, since it would not have named the file. */
  const unlessUnlisted = (key: string) =>
    isCoveredByListing(key, files.length, isLocal) ? false : null

  return {
    /** As they were listed, also what tools leave behind. */
    files,

    /** Whether the file is at this very place. */
    has(path: string): boolean | null {
      const key = normalizeArtifactPath(path)
      return byKey.has(key) || unlessUnlisted(key)
    },

    /**
     * The file that a recorded path means. A bare name never stands for one of several files, and a
     * file that is taken for no other path.
     */
    match(path: string, taken?: ReadonlySet<string>): TaskFileEntry | undefined {
      const key = normalizeArtifactPath(path)
      const exact = byKey.get(key)
      if (exact || !key) return exact
      const alike = byName.get(fileNameOf(key)) ?? []
      const ending = alike.find((file) => file.key.endsWith(`/${key}`))
      const found = ending ?? (alike.length === 1 ? alike[0] : undefined)
      return found && !taken?.has(found.key) ? found.file : undefined
    },

    /** Whether there is a file of this name: its place may have been recorded wrongly. */
    exists(path: string, taken?: ReadonlySet<string>): boolean | null {
      const key = normalizeArtifactPath(path)
      if (!key) return null
      const alike = byName.get(fileNameOf(key))
      const isThere = alike?.some((file) => !taken?.has(file.key)) ?? names.has(fileNameOf(key))
      return isThere || unlessUnlisted(key)
    },
  }
}

export type WorkspaceListing = ReturnType<typeof createWorkspaceListing>
