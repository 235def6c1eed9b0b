import type { SandboxConversation } from '../backend/types'
import type { SessionPlace } from '../sessionClient'

/** The backend's conversation as a place; another session of the same agent can be named. */
export const placeOf = (
  conversation: SandboxConversation,
  sessionId = conversation.session_id ?? '',
): SessionPlace => ({
  link: conversation.link,
  token: conversation.token,
  runtimeId: conversation.id,
  sessionId,
  sandboxId: conversation.sandbox_id,
  dataEndpoint: conversation.e2b_data_endpoint ?? '',
})
