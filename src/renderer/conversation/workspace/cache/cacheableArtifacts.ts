import { normalizeArtifactPath } from '../../../../shared/artifactPaths'
import { madeFiles } from '../../artifacts/madeFiles'
import type { ChatTurn } from '../../chatTurn'

export interface CacheableArtifact {
  /** As the turn recorded it. */
  path: string
  relPath: string
  size?: number
  mtime?: number
}

/** A file that is written again is copied again. */
export const copyKeyOf = ({ relPath, mtime }: CacheableArtifact) => `${relPath}@${mtime}`

/** Of each turn: an archive may have thousands, and each is read whole. */
const MOST_COPIES = 100

/** Of files that lie on this machine anyway, which would take their room on its disk twice. */
const LARGEST_LOCAL_COPY = 10 * 1024 * 1024

/** Each file once, by the first path that named it. */
export function collectCacheableArtifacts(turns: ChatTurn[]): CacheableArtifact[] {
  const found = new Map<string, CacheableArtifact>()
  for (const { path, size, mtime } of turns.flatMap(({ artifacts }) =>
    madeFiles(artifacts).slice(0, MOST_COPIES),
  )) {
    const relPath = normalizeArtifactPath(path)
    if (relPath && !found.has(relPath)) found.set(relPath, { path, relPath, size, mtime })
  }
  return [...found.values()]
}

export const selectArtifactsToFetch = (
  artifacts: CacheableArtifact[],
  cached: ReadonlySet<string>,
  isLocal: boolean,
): CacheableArtifact[] =>
  artifacts.filter(
    (artifact) =>
      !cached.has(copyKeyOf(artifact)) && !(isLocal && (artifact.size ?? 0) > LARGEST_LOCAL_COPY),
  )
