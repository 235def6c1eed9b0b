import { fileNameOf, normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { TurnArtifact } from '../chatTurn'

interface ArtifactIndex {
  /** As many records as were in the list when it was read. */
  count: number
  byKey: Map<string, TurnArtifact>
  byName: Map<string, TurnArtifact>
}

const indexes = new WeakMap<TurnArtifact[], ArtifactIndex>()

function note({ byKey, byName }: ArtifactIndex, artifact: TurnArtifact): void {
  const key = normalizeArtifactPath(artifact.path)
  if (!byKey.has(key)) byKey.set(key, artifact)
  if (!byName.has(fileNameOf(key))) byName.set(fileNameOf(key), artifact)
}

/** Only what was added since is read anew: a turn may report thousands of files one by one. */
function indexOf(artifacts: TurnArtifact[]): ArtifactIndex {
  let index = indexes.get(artifacts)
  if (!index || index.count > artifacts.length)
    index = { count: 0, byKey: new Map(), byName: new Map() }
  for (; index.count < artifacts.length; index.count++) note(index, artifacts[index.count]!)
  indexes.set(artifacts, index)
  return index
}

/** The record of a file. A name without a folder means the file in any of them. */
export function findArtifact(artifacts: TurnArtifact[], path: string): TurnArtifact | undefined {
  const { byKey, byName } = indexOf(artifacts)
  const key = normalizeArtifactPath(path)
  const name = fileNameOf(key)
  return byKey.get(key) ?? (key === name ? byName : byKey).get(name)
}

/** Call this when a record has got another path. */
export const forgetArtifactIndex = (artifacts: TurnArtifact[]): void =>
  void indexes.delete(artifacts)
