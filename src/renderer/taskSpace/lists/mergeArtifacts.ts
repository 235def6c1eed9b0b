import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { WorkspaceListing } from '../files/workspaceListing'
import type { ArtifactStoreItem } from '../types'

/** One of each file, in the order of their first mention. */
export function distinctItems(items: ArtifactStoreItem[]): ArtifactStoreItem[] {
  const taken = new Set<string>()
  return items.filter(({ path, name }) => {
    const key = normalizeArtifactPath(path) || name
    if (taken.has(key)) return key === ''
    taken.add(key)
    return true
  })
}

/** While nobody can say which files exist, earlier marks count for nothing. */
export const stripMissingFlags = (items: ArtifactStoreItem[]): ArtifactStoreItem[] =>
  items.map((item) => (item.missing ? { ...item, missing: false } : item))

/** Gives an item the path under which the workspace has its file. */
function correct(item: ArtifactStoreItem, path: string): ArtifactStoreItem {
  const isSame = normalizeArtifactPath(path) === normalizeArtifactPath(item.path)
  return { ...item, missing: false, path: isSame ? item.path : path }
}

/** Where the turns' files are said to be. What lies there is no other file, moved. */
const placesOf = (items: ArtifactStoreItem[]) =>
  new Set(items.map(({ path }) => normalizeArtifactPath(path)))

/**
 * The files that the turns made, as far as they still exist. A listing corrects what was recorded and
 * never adds to it, since the workspace may hold the files of other tasks.
 */
export function mergeArtifacts(
  items: ArtifactStoreItem[],
  listing: WorkspaceListing | null,
  allItems = items,
): ArtifactStoreItem[] {
  const taken = placesOf(allItems)
  const kept = items.flatMap((item) => {
    const file = listing?.match(item.path, taken)
    if (file) return [correct(item, file.path)]
    const isGone = item.missing || listing?.exists(item.path, taken) === false
    return isGone || item.source === 'text-fallback' ? [] : [item]
  })
  return distinctItems(kept)
}

/** Marks the changed files that are gone. */
export function markMissingItems(
  items: ArtifactStoreItem[],
  listing: WorkspaceListing | null,
): ArtifactStoreItem[] {
  if (!listing) return items
  const taken = placesOf(items)
  return items.map((item) => {
    const file = listing.match(item.path, taken)
    if (file) return correct(item, file.path)
    const exists = listing.exists(item.path, taken)
    return exists === null ? item : { ...item, missing: !exists }
  })
}
