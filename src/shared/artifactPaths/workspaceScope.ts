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

/** Where a path leads, counted from the root. */
export const resolveWorkspacePath = (path: string): string => resolveDots(toAbsolute(path))

export function isWorkspaceScopedPath(path: string): boolean {
  return path !== '' && `${resolveWorkspacePath(path)}/`.startsWith(`${SANDBOX_WORKSPACE_DIR}/`)
}
