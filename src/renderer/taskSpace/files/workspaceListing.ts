import {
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

const nameOf = (key: string) => key.slice(key.lastIndexOf('/') + 1)

/** What a listing of the workspace says about the paths that turns recorded. */
export function createWorkspaceListing(files: TaskFileEntry[]) {
  const byKey = new Map<string, TaskFileEntry>()
  /** The newest first, without what tools leave behind. */
  const byName = new Map<string, { key: string; file: TaskFileEntry }[]>()
  const names = new Set<string>()

  for (const file of files.toSorted((one, other) => (other.mtime ?? 0) - (one.mtime ?? 0))) {
    const key = normalizeArtifactPath(file.path)
    if (!key) continue
    const name = nameOf(key)
    names.add(name)
    if (!isArtifactCandidatePath(file.path)) continue
    if (!byKey.has(key)) byKey.set(key, file)
    const alike = byName.get(name)
    if (alike) alike.push({ key, file })
    else byName.set(name, [{ key, file }])
  }

  return {
    /** The file that a recorded path means. A bare name never stands for one of several files. */
    match(path: string): TaskFileEntry | undefined {
      const key = normalizeArtifactPath(path)
      const exact = byKey.get(key)
      if (exact || !key) return exact
      const alike = byName.get(nameOf(key)) ?? []
      const ending = alike.find((file) => file.key.endsWith(`/${key}`))
      return (ending ?? (alike.length === 1 ? alike[0] : undefined))?.file
    },

    /** Null when the listing can't tell, since it would not have named the file. */
    exists(path: string): boolean | null {
      const key = normalizeArtifactPath(path)
      if (!key) return null
      if (names.has(nameOf(key))) return true
      return isCoveredByListing(key, files.length) ? false : null
    },
  }
}

export type WorkspaceListing = ReturnType<typeof createWorkspaceListing>
