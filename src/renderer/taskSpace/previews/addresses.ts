import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import { encodePath } from '../../../shared/encodePath'

/** Streams a workspace file, by ranges too. A new version passes all caches. */
export function buildSandboxFileUrl(taskId: string, path: string, version?: number): string {
  const query = new URLSearchParams({ p: path })
  if (taskId) query.set('session', taskId)
  if (version !== undefined) query.set('v', String(version))
  return `sandbox-file://media/file?${query}`
}

/** The copy that the chat cache keeps of a file. */
export const buildChatArtifactUrl = (taskId: string, path: string): string =>
  `app://chat-artifact/${encodeURIComponent(taskId)}/${encodePath(normalizeArtifactPath(path))}`

/** A web page with everything that lies beside it. */
export const buildTaskFileUrl = (taskId: string, path: string): string =>
  `sandbox-file://html/${encodePath(path)}?session=${encodeURIComponent(taskId)}`
