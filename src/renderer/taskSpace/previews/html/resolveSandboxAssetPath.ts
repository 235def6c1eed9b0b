import { pathOfLink } from '../../../../shared/artifactPaths'

/** The workspace file that a page's reference means. None leads above the folder it starts from. */
export function resolveSandboxAssetPath(baseDir: string, asset: string): string {
  const reference = pathOfLink(asset) ?? ''
  const segments: string[] = []
  for (const segment of reference.split('/')) {
    if (segment === '..') segments.pop()
    else if (segment && segment !== '.') segments.push(segment)
  }
  if (segments.length === 0) return ''
  const folder = reference.startsWith('/') || !baseDir ? [] : [baseDir]
  return [...folder, ...segments].join('/')
}
