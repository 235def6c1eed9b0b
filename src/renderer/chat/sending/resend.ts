import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { removeUnsentTurn, unsentTurns } from '../../sending/unsent/unsentTurns'
import type { UnsentTurn } from '../../sending/unsent/unsentTurns'
import { sendMessage } from './sendMessage'

/** Sends a message anew that its agent never had, in place of the one that is shown as unsent. */
export async function resend(
  taskId: string,
  workspace: ChatWorkspace,
  unsent: UnsentTurn,
): Promise<void> {
  removeUnsentTurn(workspace, unsent)
  if (!(await sendMessage(taskId, unsent.message))) unsentTurns(workspace).push(unsent)
}
