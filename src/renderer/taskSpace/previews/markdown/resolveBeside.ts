import { pathOfLink, resolveWorkspacePath } from '../../../../shared/artifactPaths'

/** The workspace path that a link in a file means; undefined for one that leads elsewhere. */
export function resolveBeside(filePath: string, link: string): string | undefined {
  const path = pathOfLink(link)
  if (!path) return undefined
  const beside = filePath.replace(/^workspace\//, '')
  const folder = path.startsWith('/') ? '' : beside.slice(0, beside.lastIndexOf('/') + 1)
  const slash = path.endsWith('/') ? '/' : ''
  return resolveWorkspacePath(folder + path).replace(/^\/workspace\//, '') + slash
}
