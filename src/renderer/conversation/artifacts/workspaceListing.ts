import {
  fileNameOf,
  isArtifactCandidatePath,
  isCoveredByListing,
  normalizeArtifactPath,
} from '../../../shared/artifactPaths'

export interface ListedFile {
  /** In the workspace, spelled as there. */
  path: string
  size?: number
  mtime?: number
}

/** How a file was when it was listed last. */
type Seen = Pick<ListedFile, 'size' | 'mtime'>

/** Many systems take any letter case for a file's name. */
const nameIn = (key: string) => fileNameOf(key).toLowerCase()

/** How many names, counted from the end, two paths have in common. */
function sharedNames(one: string, other: string): number {
  const [names, others] = [one, other].map((path) => path.toLowerCase().split('/').reverse())
  const differs = names!.findIndex((name, index) => name !== others![index])
  return differs < 0 ? names!.length : differs
}

const newestFirst = (one: ListedFile, other: ListedFile) => (other.mtime ?? 0) - (one.mtime ?? 0)

/** Which files a workspace has, nearest first, and what that says of the paths that turns recorded. */
export function createWorkspaceListing(files: ListedFile[], isLocal: boolean, clockAhead = 0) {
  const byKey = new Map<string, ListedFile>()
  /** Keys of the files of each name, without what tools leave behind. */
  const byName = new Map<string, string[]>()
  for (const file of files) {
    const key = normalizeArtifactPath(file.path)
    if (!key || byKey.has(key)) continue
    byKey.set(key, file)
    if (!isArtifactCandidatePath(key)) continue
    const alike = byName.get(nameIn(key))
    if (alike) alike.push(key)
    else byName.set(nameIn(key), [key])
  }

  /** For a file whose folder was renamed since, or told wrongly. */
  function findMoved(
    key: string,
    seen: Seen = {},
    taken?: ReadonlySet<string>,
  ): ListedFile | undefined {
    const length = key.split('/').length
    // In the cloud, it may be that of another conversation.
    const mayBe = (other: string) => {
      if (taken?.has(other)) return false
      if (isLocal || (seen.size === undefined && sharedNames(key, other) === length)) return true
      const { size, mtime } = byKey.get(other)!
      return seen.mtime !== undefined && seen.mtime === mtime && seen.size === size
    }
    const alike = byName.get(nameIn(key))?.filter(mayBe) ?? []
    const shared = alike.map((other) => sharedNames(key, other))
    const most = Math.max(...shared)
    const best = alike.filter((_, index) => shared[index] === most)
    const isWhole = most === length
    const [found] = best.map((one) => byKey.get(one)!).sort(newestFirst)
    return best.length === 1 || isWhole ? found : undefined
  }

  return {
    /** By how many ms the clock of the workspace is ahead of the page's. */
    clockAhead,
    /** As they were listed, also what tools leave behind. */
    files,
    byKey: byKey as ReadonlyMap<string, ListedFile>,

    /** Whether a file is at this very place; null when the listing can't tell. */
    has(path: string): boolean | null {
      const key = normalizeArtifactPath(path)
      return byKey.has(key) || (isCoveredByListing(key, files, isLocal) ? false : null)
    },

    /** The file that a recorded path means. One that is taken for another path is not it. */
    match(path: string, seen?: Seen, taken?: ReadonlySet<string>): ListedFile | undefined {
      const key = normalizeArtifactPath(path)
      return byKey.get(key) ?? (key ? findMoved(key, seen, taken) : undefined)
    },
  }
}

export type WorkspaceListing = ReturnType<typeof createWorkspaceListing>
