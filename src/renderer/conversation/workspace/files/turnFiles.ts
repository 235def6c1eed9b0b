import { reportBusiness } from '../../../reporting/bizTracker'
import type { ChatTurn } from '../../chatTurn'
import type { WorkspaceContext } from '../types'
import { filterSideEffectsByTurnEvidence } from './turnEvidence'
import { diffWorkspaceSnapshot, snapshotWorkspaceFiles } from './workspaceSnapshot'
import type { WorkspaceSnapshot } from './workspaceSnapshot'

const ARTIFACTS_LIMIT_MS = 8_000

/** Finds the files that a turn wrote without a word, as scripts do. */
export function createTurnFiles({ taskId, store }: WorkspaceContext, saveLater: () => void) {
  let turnFileBaseline: Promise<WorkspaceSnapshot | undefined> | undefined
  let sideEffectArtifactsTask: Promise<void> | undefined
  let isClosed = false

  async function merge(turn: ChatTurn, before: Promise<WorkspaceSnapshot | undefined>) {
    const [baseline] = await Promise.all([before, store.waitForWidgetWrites()])
    if (!baseline || isClosed) return
    const changed = diffWorkspaceSnapshot(baseline, await snapshotWorkspaceFiles(taskId()))
    const owned = filterSideEffectsByTurnEvidence(changed, turn)
    store.mergeSessionArtifacts(owned, turn)
    if (owned.length > 0) saveLater()
    const count = turn.artifacts.length
    if (count > 0) reportBusiness({ name: 'artifact_generated', count, session_id: taskId() })
  }

  return {
    /** Not waited for: the prompt goes out meanwhile. */
    beginTurnFileSnapshot(): void {
      turnFileBaseline = snapshotWorkspaceFiles(taskId()).catch((error: unknown) => {
        console.warn('[useChatWorkspace] 工作区文件快照失败:', error)
        return undefined
      })
    },

    /** Adds to the last turn what has changed since the snapshot; each snapshot serves once. */
    reconcileSideEffectArtifacts(): Promise<void> {
      const turn = store.turns.at(-1)
      const before = turnFileBaseline
      turnFileBaseline = undefined
      if (!turn || !before) return Promise.resolve()
      sideEffectArtifactsTask = merge(turn, before).catch((error: unknown) => {
        console.warn('[useChatWorkspace] 脚本副作用产物 diff 失败:', error)
      })
      return sideEffectArtifactsTask
    },

    /** Resolves when the last turn's files are known, or after the limit. */
    async waitForArtifactsReady(limitMs = ARTIFACTS_LIMIT_MS): Promise<void> {
      let timer: ReturnType<typeof setTimeout> | undefined
      const limit = new Promise<void>((resolve) => (timer = setTimeout(resolve, limitMs)))
      await Promise.race([sideEffectArtifactsTask, limit])
      clearTimeout(timer)
    },
    close: () => void (isClosed = true),
  }
}

export type TurnFiles = ReturnType<typeof createTurnFiles>
