import { fileNameOf } from '../../../shared/artifactPaths'
import type { TurnArtifact } from '../chatTurn'

/** A record of a file by the path that its source gave. */
export function createArtifact(
  path: string,
  fields: Pick<TurnArtifact, 'operation' | 'source'>,
): TurnArtifact {
  const name = fileNameOf(path) || path
  return { name, path, language: name.slice(name.lastIndexOf('.') + 1), ...fields }
}
