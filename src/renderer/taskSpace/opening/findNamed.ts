import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import { decoded } from '../../../shared/decoded'

/** Agents get letters wrong, and copy names into links as they are, though "%20" is a blank there. */
const loosely = (path: string) =>
  `/${decoded(normalizeArtifactPath(path)).toLowerCase().replace(/\/+$/, '')}`

/** The file that is called almost so, for a name that fits none exactly. */
export function findNamed(paths: string[], name: string): string | undefined {
  const wanted = loosely(name)
  return (
    paths.find((path) => loosely(path) === wanted) ??
    paths.find((path) => loosely(path).endsWith(wanted))
  )
}

export const isInFolder = (path: string, folder: string): boolean =>
  loosely(path).includes(`${loosely(folder)}/`)
