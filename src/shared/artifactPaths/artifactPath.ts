import { pathOfAddress } from './addressedPath'
import { fileNameOf } from './fileName'

/**
 * The one spelling, from the workspace on, by which its files are compared and their copies kept.
 * Records keep that of their source.
 */
export const normalizeArtifactPath = (path: string): string =>
  pathOfAddress(String(path ?? ''))
    .replace(/\\/g, '/')
    .replace(/^\/+/, '')
    .replace(/^\.\/+/, '')
    .replace(/^workspace\/+/, '')

/** False for what reading names out of a sentence also yields, such as "a.png, .jpg". */
export function isPlausibleArtifactName(path: string): boolean {
  if (!path || /[,，]\s*\./.test(path)) return false
  const name = fileNameOf(path)
  return name !== '' && !name.startsWith('.')
}
