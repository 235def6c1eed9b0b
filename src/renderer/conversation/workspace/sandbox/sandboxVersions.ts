import type { TaskSession } from '../session/taskSession'
import { sessionParams } from '../session/sessionParams'
import type { SessionInit, WorkspaceContext } from '../types'
import { createNewSandbox } from './createNewSandbox'
import { restoreSandboxVersion } from './restoreSandboxVersion'
import type { SandboxRestoreResult } from './restoreSandboxVersion'

export interface RestoreInit extends SessionInit {
  selectedModel?: string
}

/** Takes a task back to an older sandbox, or on to a new one. */
export function createSandboxVersions(workspace: WorkspaceContext, session: TaskSession) {
  const { store, taskId } = workspace

  /** Rejects when the host can't tell; empty when the task has none. */
  const findSandboxId = async () =>
    session.meta().sandboxId || (await window.api.sandbox.getSandboxId(taskId())) || ''

  return {
    getSandboxIdForRestore: (): Promise<string> => findSandboxId().catch(() => ''),

    /** The turns stay; the next send goes on in the sandbox as it was then. */
    async restoreToCheckpoint(
      checkpointId: string,
      { selectedModel, ...init }: RestoreInit = {},
    ): Promise<SandboxRestoreResult> {
      if (!window.api?.sandbox) throw new Error('沙箱服务不可用')
      const sandboxId = await findSandboxId()
      if (!sandboxId) throw new Error('当前会话没有可用沙箱，无法恢复历史版本')
      const params = sessionParams(workspace, init)
      if (selectedModel) params.selectedModel = selectedModel
      return restoreSandboxVersion(
        { sandboxId, checkpointId, init: params },
        {
          recreateSession: window.api.sandbox.recreateSession,
          resetLocalSession: session.resetForRestore,
          // Whoever shows the result forgets the skills, once for all cases.
          clearSkillState: () => {},
        },
      )
    },

    /** Empties the conversation; the next send begins in a new sandbox. */
    rebuildWithNewSandbox: ({ onSkillsCleared = () => {} } = {}): Promise<void> =>
      createNewSandbox(taskId(), {
        resetSandboxForSession: window.api.sandbox.resetSandboxForSession,
        resetLocalSession: session.resetForRebuild,
        clearSkillState: onSkillsCleared,
        resetStore: store.reset,
      }),
  }
}
