import { SANDBOX_READONLY_FS_CODE } from '../../../../shared/errors'
import type { TaskSession } from '../session/taskSession'
import type { WorkspaceContext } from '../types'

/** Gives up a sandbox whose disk can't be written any more; the next send gets another. */
export function createSandboxCare(
  { taskId, store }: WorkspaceContext,
  { resetForRebuild, noteForgotten, noteBehind }: TaskSession,
) {
  return {
    /** The host has noticed it itself. */
    giveUp: resetForRebuild,
    noteForgotten,
    noteBehind,
    /** For an agent that told of it in its answer, which only the page reads. */
    replaceIfReadonly(): void {
      const blocks = store.turns.at(-1)?.blocks ?? []
      const isReadonly = (block: (typeof blocks)[number]) =>
        block.type === 'error' && block.code === SANDBOX_READONLY_FS_CODE
      if (!blocks.some(isReadonly)) return
      resetForRebuild()
      window.api.sandbox.reportReadonlyFs({ sessionKey: taskId() }).catch((error: unknown) => {
        console.warn('[useChatWorkspace] reportReadonlyFs failed:', error)
      })
    },
  }
}

export type SandboxCare = ReturnType<typeof createSandboxCare>
