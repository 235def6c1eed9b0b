import path from 'node:path'
import { isBelow } from '../../../files/isWithin'
import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import { getShell } from '../../../shell'
import { getCurrentUserId } from '../auth/signedIn'
import { isInsideRoot } from '../system/insideRoot'

const CHAT_CACHE_DIRNAME = 'chat-cache'
const ARTIFACTS_DIRNAME = 'artifacts'

export const getChatCacheRoot = () => path.join(getShell().paths.userData, CHAT_CACHE_DIRNAME)

export const isSafeSegment = (value: unknown): value is string =>
  typeof value === 'string' &&
  value !== '' &&
  value !== '.' &&
  value !== '..' &&
  !/[/\\\0]/.test(value)

function resolveTaskDir(root: string, userId: string, taskId: string): string | undefined {
  if (!isSafeSegment(userId) || !isSafeSegment(taskId)) return undefined
  const base = path.resolve(root)
  const folder = path.resolve(base, userId, taskId)
  return isBelow(base, folder) ? folder : undefined
}

/** A task's folder of the user who is signed in now. */
export const ownTaskDir = (taskId: string) =>
  resolveTaskDir(getChatCacheRoot(), getCurrentUserId(), taskId)

export function resolveArtifactTarget(
  root: string,
  userId: string,
  taskId: string,
  relPath: string,
): string | undefined {
  const taskDir = resolveTaskDir(root, userId, taskId)
  const normalized = normalizeArtifactPath(relPath)
  if (!taskDir || !normalized || normalized.includes('\0')) return undefined
  const artifacts = path.join(taskDir, ARTIFACTS_DIRNAME)
  const target = path.resolve(artifacts, normalized)
  return isInsideRoot(artifacts, target) ? target : undefined
}
