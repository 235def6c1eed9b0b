import { isSameArtifactFile, normalizeArtifactPath } from '../../../../shared/artifactPaths'
import { wait } from '../../../../shared/wait'
import type { TurnArtifact } from '../../chatTurn'
import type { ShownTurns } from '../types'
import { snapshotWorkspaceFiles } from './workspaceSnapshot'
import type { WorkspaceSnapshot } from './workspaceSnapshot'

const CHECK_DELAY_MS = 300
/** A sandbox that has only just woken lists nothing yet. */
const SNAPSHOT_RETRY_COUNT = 3
const SNAPSHOT_RETRY_DELAY_MS = 800

async function listFiles(taskId: string): Promise<WorkspaceSnapshot> {
  let files = await snapshotWorkspaceFiles(taskId)
  for (let count = 0; files.size === 0 && count < SNAPSHOT_RETRY_COUNT; count++) {
    await wait(SNAPSHOT_RETRY_DELAY_MS)
    files = await snapshotWorkspaceFiles(taskId)
  }
  return files
}

/** Gives the artifact its file's whole path; false when the workspace has no such file. */
function confirm(artifact: TurnArtifact, files: WorkspaceSnapshot): boolean {
  const path = normalizeArtifactPath(artifact.path)
  const found = files.has(path)
    ? path
    : [...files.keys()].find((file) => isSameArtifactFile(file, path))
  if (!found) return false
  artifact.path = found
  delete artifact.source
  return true
}

/** After a replay: looks up the files that were only read out of the agent's words. */
export function createPastArtifacts({ taskId, store }: ShownTurns, saveLater: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isChecking = false

  async function check(): Promise<void> {
    const guessed = store.turns
      .filter((turn) => turn.isHistory)
      .flatMap((turn) => turn.artifacts.filter(({ source }) => source === 'text-fallback'))
    if (guessed.length === 0) return
    const files = await listFiles(taskId())
    const confirmed = guessed.filter((artifact) => confirm(artifact, files)).length
    console.debug(`[useChatWorkspace] 历史产物扫盘校验: ${confirmed}/${guessed.length}`)
    if (confirmed > 0) saveLater()
  }

  async function runOnce(): Promise<void> {
    if (isChecking) return
    isChecking = true
    await check().catch((error: unknown) => {
      console.warn('[useChatWorkspace] 历史产物扫盘校验失败:', error)
    })
    isChecking = false
  }

  return {
    checkLater(): void {
      clearTimeout(timer)
      timer = setTimeout(runOnce, CHECK_DELAY_MS)
    },
    stop: () => clearTimeout(timer),
  }
}
