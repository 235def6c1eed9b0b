import { fileNameOf, givenName, pathOfAddress } from '../../../shared/artifactPaths'
import { showHidden } from '../../../shared/hiddenCharacters'

const slashed = (path: string) => path.replaceAll('\\', '/')

/** As it is shown: a name must not look like another. */
export const displayFileName = (path: string): string =>
  showHidden(givenName(fileNameOf(slashed(path))) || path)

/** Whether a path from elsewhere may mean a listed file: the same place, or else the same name. */
export function pathMatchesItem(candidate: string, target: string): boolean {
  const [listed, wanted] = [slashed(candidate), slashed(target)]
  if (!listed || !wanted) return false
  if (listed === wanted || wanted.endsWith(`/${listed}`)) return true
  const name = fileNameOf(wanted)
  return name !== '' && (listed === name || listed.endsWith(`/${name}`))
}

/** Agents shorten the paths in their answers; of those only the name at the end is of use. */
export function sanitizePreviewPath(rawPath: string): string | null {
  const path = slashed(pathOfAddress(rawPath))
  if (!path.includes('…')) return path || null
  const name = path
    .slice(path.lastIndexOf('…') + 1)
    .split('/')
    .pop()!
  return name.includes('.') ? name : null
}
