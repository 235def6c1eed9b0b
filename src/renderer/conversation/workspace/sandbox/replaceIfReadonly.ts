import { SANDBOX_READONLY_FS_CODE } from '../../../../shared/errors'
import type { TaskSession } from '../session/taskSession'
import type { WorkspaceContext } from '../types'

/**
 * Gives up a sandbox whose disk can't be written any more, as its agent told in an answer, which only the
 * page reads; the next send gets another.
 */
export function replaceIfReadonly(
  { taskId, store }: WorkspaceContext,
  { resetForRebuild }: TaskSession,
): void {
  const isReadonly = store.turns
    .at(-1)
    ?.blocks.some((block) => block.type === 'error' && block.code === SANDBOX_READONLY_FS_CODE)
  if (!isReadonly) return
  resetForRebuild()
  window.api.sandbox.reportReadonlyFs({ sessionKey: taskId() }).catch((error: unknown) => {
    console.warn('[useChatWorkspace] reportReadonlyFs failed:', error)
  })
}
