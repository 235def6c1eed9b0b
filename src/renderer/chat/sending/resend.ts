import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { sendMessage } from './sendMessage'
import { unsentOf } from './unsentOfTask'
import type { UnsentOfTask } from './unsentOfTask'

/** Sends a message anew that its agent never had, in place of the one that is shown as unsent. */
export async function resend(
  taskId: string,
  workspace: ChatWorkspace,
  unsent: UnsentOfTask,
): Promise<void> {
  const { remove, leave } = unsentOf(taskId, workspace)
  remove(unsent)
  if (!(await sendMessage(taskId, unsent.message))) leave(unsent)
}
