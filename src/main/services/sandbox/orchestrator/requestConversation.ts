import { hostLog } from '../../log/hostLog'
import type { SandboxConversation } from '../backend/types'
import type { Capabilities } from './capabilities'
import type { KnownCoordinate } from './knownCoordinate'
import type { InitSessionParams, OrchestratorDeps } from './types'

/** Asks the backend for the sandbox that answers, and reports how that went. */
export async function requestConversation(
  params: InitSessionParams,
  known: KnownCoordinate,
  capabilities: Capabilities,
  deps: OrchestratorDeps,
): Promise<SandboxConversation> {
  const report = (fields: object) =>
    deps.reportBusiness({
      name: 'sandbox_connect_stage_duration',
      stage: 'get_conversation',
      sandbox_id: known.sandboxId,
      topic_id: params.sessionKey,
      ...fields,
    })
  let conversation: SandboxConversation | undefined
  try {
    conversation = await deps.getConversation({
      sandbox_id: known.sandboxId,
      scene: params.conversationScene ?? params.scene,
      system_prompt: params.systemPrompt,
      ...(capabilities.skills && { skills: capabilities.skills }),
      ...(capabilities.plugins && { plugins: capabilities.plugins }),
      token: await deps.getAuthToken(),
      enterprise_id: await deps.getAuthEnterpriseId(),
      force_new_session: !known.sessionId,
    })
  } catch (error) {
    const { message, msg, code } = error as { message?: string; msg?: string; code?: unknown }
    const errorCode = code === undefined ? {} : { error_code: String(code) }
    report({ status: 'fail', error_msg: message || msg || String(error), ...errorCode })
    throw error
  }
  if (!conversation) {
    hostLog.error('[sessionOrchestrator] getConversation returned null')
    throw new Error('getConversation returned null')
  }
  report({ status: 'success', sandbox_id: conversation.sandbox_id || known.sandboxId })
  return conversation
}
