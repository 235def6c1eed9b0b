import { SANDBOX_WORKSPACE_DIR } from '../../../shared/artifactPaths'
import type { PreviewState } from './types'

/** As the workspace names the file; one outside of it keeps its absolute path. */
export function normalizeToRelativePath(state: PreviewState, rawPath: string): string {
  const path = rawPath.replaceAll('\\', '/')
  state.workspaceDir ||= SANDBOX_WORKSPACE_DIR
  const folder = state.workspaceDir.replaceAll('\\', '/').replace(/\/$/, '')
  if (path === folder) return ''
  return path.startsWith(`${folder}/`) ? path.slice(folder.length).replace(/^\/+/, '') : path
}
