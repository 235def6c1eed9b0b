import { fileNameOf } from '../../../shared/artifactPaths'
import type { TurnArtifact } from '../chatTurn'
import type { ListedFile } from './workspaceListing'

/** A record of a file by the path that its source gave. */
export function createArtifact(
  path: string,
  fields: Pick<TurnArtifact, 'operation' | 'source'>,
): TurnArtifact {
  const name = fileNameOf(path) || path
  return { name, path, language: name.slice(name.lastIndexOf('.') + 1), ...fields }
}

/** A record of a file that is known to be there. */
export const confirmed = (
  artifact: TurnArtifact,
  { path, size, mtime }: ListedFile,
): TurnArtifact => ({
  ...artifact,
  path,
  name: fileNameOf(path),
  source: undefined,
  size,
  mtime,
})
