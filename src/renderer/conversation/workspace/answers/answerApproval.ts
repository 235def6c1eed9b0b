import { reportBusiness } from '../../../reporting/bizTracker'
import type { WorkspaceContext } from '../types'

const APPROVAL_FAILED = '授权应答失败'

/** Passes on whether a tool may run on this machine. */
export function createApprovals({ store, taskId }: WorkspaceContext) {
  return async (requestId: string, decision: 'allow' | 'deny'): Promise<void> => {
    if (!requestId) return
    const sessionKey = taskId()
    reportBusiness({ name: 'chat_approval_decision', session_id: sessionKey, decision })
    const answer = await window.api.sandbox
      .answerApproval({ requestId, decision, sessionKey })
      .catch((error: Error) => ({ ok: false, error: error.message }))
    const status = decision === 'allow' ? 'allowed' : 'rejected'
    if (answer.ok) store.setApprovalStatus(requestId, status)
    else store.setApprovalStatus(requestId, 'failed', answer.error || APPROVAL_FAILED)
  }
}
