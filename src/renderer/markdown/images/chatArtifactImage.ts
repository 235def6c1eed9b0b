import { normalizeArtifactPath } from '../../../shared/artifactPaths'

/** Where the chat cache serves its copy of a workspace picture; empty when there can be none. */
export function buildChatArtifactImageUrl(taskId: string, filePath: string): string {
  const path = filePath && normalizeArtifactPath(filePath)
  if (!taskId || !path) return ''
  const segments = [taskId, ...path.split('/')].map(encodeURIComponent)
  return `app://chat-artifact/${segments.join('/')}`
}
