import { pathOfAddress } from '../../../../shared/artifactPaths'

/** Agents and links name files in many ways; the data plane wants one absolute path. */
export function normalizeSandboxFilePath(given: string): string {
  if (!given) return '/workspace'
  const path = pathOfAddress(given)
  if (path.startsWith('/')) return path
  if (path.startsWith('workspace/')) return `/${path}`
  const relative = path.replace(/^\.\/+/, '')
  return /^(root|home)\//.test(relative) ? `/${relative}` : `/workspace/${relative}`
}
