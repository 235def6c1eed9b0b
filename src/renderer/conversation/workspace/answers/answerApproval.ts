import type { AgentSide } from './agentSide'

const APPROVAL_FAILED = '授权应答失败'

/** Passes on whether a tool may run on this machine. */
export function createApprovals({ store, hostKey, report }: AgentSide) {
  return async (requestId: string, decision: 'allow' | 'deny'): Promise<void> => {
    if (!requestId) return
    report?.('chat_approval_decision', { decision })
    const answer = await window.api.sandbox
      .answerApproval({ requestId, decision, sessionKey: hostKey() })
      .catch((error: Error) => ({ ok: false, error: error.message }))
    const status = decision === 'allow' ? 'allowed' : 'rejected'
    if (answer.ok) store.setApprovalStatus(requestId, status)
    else store.setApprovalStatus(requestId, 'failed', answer.error || APPROVAL_FAILED)
  }
}
