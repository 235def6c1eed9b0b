import { toCacheRelPath } from '../../../shared/artifactPaths'

const encodeSegments = (path: string) => path.split('/').map(encodeURIComponent).join('/')

/** Streams a workspace file, by ranges too. A new version passes all caches. */
export function buildSandboxFileUrl(taskId: string, path: string, version?: number): string {
  const query = new URLSearchParams({ p: path })
  if (taskId) query.set('session', taskId)
  if (version !== undefined) query.set('v', String(version))
  return `sandbox-file://media/file?${query}`
}

/** The copy that the chat cache keeps of a file. */
export const buildChatArtifactUrl = (taskId: string, path: string): string =>
  `app://chat-artifact/${encodeURIComponent(taskId)}/${encodeSegments(toCacheRelPath(path))}`

/** A web page with everything that lies beside it. */
export const buildTaskFileUrl = (taskId: string, path: string): string =>
  `sandbox-file://html/${encodeSegments(path)}?session=${encodeURIComponent(taskId)}`
