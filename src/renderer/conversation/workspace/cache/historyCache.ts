import type { ChatTurn } from '../../chatTurn'
import { collectCacheableArtifacts, selectArtifactsToFetch } from './cacheableArtifacts'
import type { CacheableArtifact } from './cacheableArtifacts'
import { serializeTurns } from './cacheableTurn'

/** Nothing to write leaves the stored history as it is. */
export async function writeHistory(taskId: string, turns: ChatTurn[]): Promise<void> {
  const cacheable = serializeTurns(turns)
  if (!taskId || cacheable.length === 0) return
  await window.api?.chatCache.saveHistory(taskId, { turns: cacheable }).catch(() => {})
}

async function copyToCache(taskId: string, { path, relPath }: CacheableArtifact): Promise<boolean> {
  try {
    const { base64 } = await window.api.sandbox.readFileBinary(path, taskId)
    if (!base64) return false
    return Boolean(await window.api.chatCache.saveArtifactFile(taskId, relPath, base64))
  } catch {
    return false
  }
}

/** Copies the turns' files one after another; answers those that were stored. */
export async function writeArtifacts(
  taskId: string,
  turns: ChatTurn[],
  cached: ReadonlySet<string> = new Set(),
): Promise<string[]> {
  const stored: string[] = []
  if (!taskId) return stored
  for (const artifact of selectArtifactsToFetch(collectCacheableArtifacts(turns), cached))
    if (await copyToCache(taskId, artifact)) stored.push(artifact.relPath)
  return stored
}
