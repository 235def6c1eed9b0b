import { normalizeArtifactPath } from '../../../../shared/artifactPaths'
import type { ChatTurn, TurnArtifact } from '../../chatTurn'

export interface CacheableArtifact {
  /** As the turn recorded it. */
  path: string
  relPath: string
}

/** Files that a turn left behind; a name that was only read out of a text may belong to none. */
const isKept = ({ path, operation, source }: TurnArtifact) =>
  path && operation !== 'delete' && operation !== 'view' && source !== 'text-fallback'

/** Each file once, by the first path that named it. */
export function collectCacheableArtifacts(turns: ChatTurn[]): CacheableArtifact[] {
  const found = new Map<string, CacheableArtifact>()
  for (const { path } of turns.flatMap((turn) => turn.artifacts.filter(isKept))) {
    const relPath = normalizeArtifactPath(path)
    if (relPath && !found.has(relPath)) found.set(relPath, { path, relPath })
  }
  return [...found.values()]
}

export const selectArtifactsToFetch = (
  artifacts: CacheableArtifact[],
  cached: ReadonlySet<string>,
): CacheableArtifact[] => artifacts.filter(({ relPath }) => !cached.has(relPath))
