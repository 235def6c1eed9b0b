import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { TurnArtifact } from '../chatTurn'

interface ArtifactIndex {
  /** As many records as were in the list when it was read. */
  count: number
  byKey: Map<string, TurnArtifact>
}

const indexes = new WeakMap<TurnArtifact[], ArtifactIndex>()

/** The record of a file. Only what was added since is read anew: a turn may report thousands one by one. */
export function findArtifact(artifacts: TurnArtifact[], path: string): TurnArtifact | undefined {
  let index = indexes.get(artifacts)
  if (!index || index.count > artifacts.length) index = { count: 0, byKey: new Map() }
  for (; index.count < artifacts.length; index.count++) {
    const artifact = artifacts[index.count]!
    index.byKey.set(normalizeArtifactPath(artifact.path), artifact)
  }
  indexes.set(artifacts, index)
  return index.byKey.get(normalizeArtifactPath(path))
}
