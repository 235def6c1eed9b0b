import { decodePath } from '../fileSchemes/answers'
import { resolveArtifactTarget } from './cachePaths'

const CHAT_ARTIFACT_PREFIX = '/chat-artifact/'

interface ChatArtifactRequest {
  taskId: string
  relPath: string
}

function parseChatArtifactRequest(requestPath: string): ChatArtifactRequest | undefined {
  const decoded = `/${decodePath(requestPath.split(/[?#]/)[0]!)}`
  if (!decoded.startsWith(CHAT_ARTIFACT_PREFIX)) return undefined
  const rest = decoded.slice(CHAT_ARTIFACT_PREFIX.length)
  const slash = rest.indexOf('/')
  const [taskId, relPath] = [rest.slice(0, slash), rest.slice(slash + 1)]
  return slash > 0 && relPath ? { taskId, relPath } : undefined
}

/** The cached file behind an `app://chat-artifact/...` address, for the user signed in now. */
export function resolveChatArtifactPath(
  requestPath: string,
  cacheRoot: string,
  userId: string,
): string | undefined {
  const request = parseChatArtifactRequest(requestPath)
  return request && resolveArtifactTarget(cacheRoot, userId, request.taskId, request.relPath)
}
