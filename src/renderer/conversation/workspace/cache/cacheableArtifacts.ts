import { normalizeArtifactPath } from '../../../../shared/artifactPaths'
import { madeFiles } from '../../artifacts/madeFiles'
import type { ChatTurn } from '../../chatTurn'

export interface CacheableArtifact {
  /** As the turn recorded it. */
  path: string
  relPath: string
  size?: number
}

/** Of each turn: an archive may have thousands, and each is read whole. */
const MOST_COPIES = 100

/** Of files that lie on this machine anyway, which would take their room on its disk twice. */
const LARGEST_LOCAL_COPY = 10 * 1024 * 1024

/** Each file once, by the first path that named it. */
export function collectCacheableArtifacts(turns: ChatTurn[]): CacheableArtifact[] {
  const found = new Map<string, CacheableArtifact>()
  for (const { path, size } of turns.flatMap(({ artifacts }) =>
    madeFiles(artifacts).slice(0, MOST_COPIES),
  )) {
    const relPath = normalizeArtifactPath(path)
    if (relPath && !found.has(relPath)) found.set(relPath, { path, relPath, size })
  }
  return [...found.values()]
}

export const selectArtifactsToFetch = (
  artifacts: CacheableArtifact[],
  cached: ReadonlySet<string>,
  isLocal: boolean,
): CacheableArtifact[] =>
  artifacts.filter(
    ({ relPath, size = 0 }) => !cached.has(relPath) && !(isLocal && size > LARGEST_LOCAL_COPY),
  )
