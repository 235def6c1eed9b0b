import { fileNameOf } from '../../../shared/artifactPaths'

/** A file's name alone: within one task, files of one name are one lesson. */
export function normalizeFilePathKey(filePath: string): string {
  const path = filePath.replaceAll('\\', '/').replace(/^\.\//, '')
  return (fileNameOf(path) || path).toLowerCase()
}

/** The session keeps files of the same name in different tasks apart. */
export const buildCacheKey = (sessionId: string | undefined, pathKey: string) =>
  `${sessionId ?? ''}|${pathKey}`

/** Tells changed content from unchanged content, nothing more. */
export function hashContent(text: string): string {
  let hash = 5381
  for (let at = 0; at < text.length; at++) hash = (hash * 33 + text.charCodeAt(at)) % 2 ** 32
  return `h${hash.toString(36)}_${text.length}`
}
