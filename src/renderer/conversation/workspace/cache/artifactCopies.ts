import { isLocalTask } from '../../../tasks/localTasks'
import type { ChatTurn } from '../../chatTurn'
import { collectCacheableArtifacts, copyKeyOf, selectArtifactsToFetch } from './cacheableArtifacts'
import type { CacheableArtifact } from './cacheableArtifacts'

export interface ArtifactCopyOptions {
  /** Files that are in the cache already, as they were answered. */
  cached?: ReadonlySet<string>
  /** Asked before each file is stored, as reading one takes its time. */
  mayWrite?(): boolean
  /** Asked before each file is read: there may be something more urgent. */
  isOutdated?(): boolean
}

/** Copies the turns' files one after another; answers those that were stored. */
export async function writeArtifacts(
  taskId: string,
  turns: ChatTurn[],
  { cached = new Set(), mayWrite = () => true, isOutdated = () => false }: ArtifactCopyOptions = {},
): Promise<string[]> {
  const stored: string[] = []
  async function copy(artifact: CacheableArtifact): Promise<void> {
    const { path, relPath } = artifact
    const { base64 } = await window.api.sandbox.readFileBinary(path, taskId)
    if (!base64 || !mayWrite()) return
    const isStored = await window.api.chatCache.saveArtifactFile(taskId, relPath, base64)
    if (isStored) stored.push(copyKeyOf(artifact))
  }
  const artifacts = collectCacheableArtifacts(turns)
  for (const artifact of selectArtifactsToFetch(artifacts, cached, isLocalTask(taskId)))
    // One that can't be read now is tried again with the next write.
    if (taskId && mayWrite() && !isOutdated()) await copy(artifact).catch(() => {})
  return stored
}
