import { normalizeArtifactPath } from '../../../../shared/artifactPaths'
import { madeFiles } from '../../artifacts/madeFiles'
import type { ChatTurn } from '../../chatTurn'

export interface CacheableArtifact {
  /** As the turn recorded it. */
  path: string
  relPath: string
}

/** Of each turn: an archive may have thousands, and each is read whole. */
const MOST_COPIES = 100

/** Each file once, by the first path that named it. */
export function collectCacheableArtifacts(turns: ChatTurn[]): CacheableArtifact[] {
  const found = new Map<string, CacheableArtifact>()
  for (const { path } of turns.flatMap(({ artifacts }) =>
    madeFiles(artifacts).slice(0, MOST_COPIES),
  )) {
    const relPath = normalizeArtifactPath(path)
    if (relPath && !found.has(relPath)) found.set(relPath, { path, relPath })
  }
  return [...found.values()]
}

export const selectArtifactsToFetch = (
  artifacts: CacheableArtifact[],
  cached: ReadonlySet<string>,
): CacheableArtifact[] => artifacts.filter(({ relPath }) => !cached.has(relPath))
