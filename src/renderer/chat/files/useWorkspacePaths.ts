import { onScopeDispose, shallowRef } from 'vue'
import { isOfflineCacheTask } from '../../tasks/offlineCacheState'
import {
  getWorkspaceScan,
  hasWorkspaceFile,
  invalidateWorkspaceFileSizes,
} from '../../conversation/artifacts/workspaceScan'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'

const SCAN_DELAY_MS = 600
const PATH_SCAN_RETRY_MS = 1200
const PATH_SCAN_RETRY_MAX = 8

/** Which files a task's workspace has; null until a listing could tell. */
export function useWorkspacePaths(taskId: string, workspace: ChatWorkspace) {
  const workspacePaths = shallowRef<ReadonlySet<string> | null>(null)
  let timer: ReturnType<typeof setTimeout> | undefined
  let newest = 0

  function scanIn(delay: number, retries: number): void {
    // A listing that is on its way may have passed the place of a file that was written meanwhile.
    newest++
    clearTimeout(timer)
    timer = setTimeout(() => void scan(retries), delay)
  }

  async function scan(retries: number): Promise<void> {
    const own = ++newest
    invalidateWorkspaceFileSizes(taskId)
    const { paths } = await getWorkspaceScan(taskId)
    if (own !== newest) return
    if (paths) {
      workspacePaths.value = paths
      workspace.syncArtifactsWithSandbox((path) => !hasWorkspaceFile(paths, path))
    } else if (retries > 0 && !isOfflineCacheTask(taskId)) scanIn(PATH_SCAN_RETRY_MS, retries - 1)
  }

  onScopeDispose(() => {
    newest++
    clearTimeout(timer)
  })
  return {
    workspacePaths,
    /** After the last of several changes that follow each other. */
    scheduleWorkspacePathScan: () => scanIn(SCAN_DELAY_MS, PATH_SCAN_RETRY_MAX),
  }
}
