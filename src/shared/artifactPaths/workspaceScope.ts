import { decoded } from '../decoded'

/** The folder in which an agent works. */
export const SANDBOX_WORKSPACE_DIR = '/workspace'

/** What follows a scheme counts from the root, a relative path from the workspace. */
function toAbsolute(path: string): string {
  const address = /^(?:file|agent):\/{2,}(.*)/is.exec(path)
  if (address) return `/${address[1]}`
  return path.startsWith('/') ? path : `${SANDBOX_WORKSPACE_DIR}/${path}`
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
  const resolved = resolveDots(toAbsolute(decoded(path).replace(/\\/g, '/')))
  return `${resolved}/`.startsWith(`${SANDBOX_WORKSPACE_DIR}/`)
}
