import { pathOfAddress } from './addressedPath'

/** The folder in which an agent works. */
export const SANDBOX_WORKSPACE_DIR = '/workspace'

/** What follows a scheme counts from the root, a relative path from the workspace. */
function toAbsolute(given: string): string {
  const path = pathOfAddress(given)
  const isAbsolute = path !== given || /^[/\\]/.test(path)
  return (isAbsolute ? `/${path}` : `${SANDBOX_WORKSPACE_DIR}/${path}`).replace(/\\/g, '/')
}

function resolveDots(absolutePath: string): string {
  const segments: string[] = []
  for (const segment of absolutePath.split('/')) {
    if (segment === '..') segments.pop()
    else if (segment && segment !== '.') segments.push(segment)
  }
  return `/${segments.join('/')}`
}

export function isWorkspaceScopedPath(path: string): boolean {
  if (!path) return false
  const resolved = resolveDots(toAbsolute(path))
  return `${resolved}/`.startsWith(`${SANDBOX_WORKSPACE_DIR}/`)
}
