import { isArtifactExistenceSuspended } from '../../../tasks/offlineCacheState'
import type { WorkspaceContext } from '../types'

/** Drops from the turns the files that the workspace no longer has. */
export function createMissingFiles(
  { taskId, store, isPrompting }: WorkspaceContext,
  saveLater: () => void,
) {
  return (isMissing: (path: string) => boolean): number => {
    if (isPrompting.value || isArtifactExistenceSuspended(taskId())) return 0
    const count = store.pruneMissingArtifacts(isMissing)
    if (count > 0) {
      console.info(`[useChatWorkspace] ${count} artifacts are gone from the workspace`)
      saveLater()
    }
    return count
  }
}
