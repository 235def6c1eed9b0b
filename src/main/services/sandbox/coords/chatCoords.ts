/*
 * Answers where a chat task's session runs and records it when that changes. Local tasks are
 * checked against the runtime on this machine, cloud tasks read only the stored coordinates.
 */
import type { TaskType } from '../../../../shared/taskType'
import type { SessionBinding, SessionFeatureList } from '../backend/types'
import {
  getChatSandboxId,
  getChatSessionCoord,
  saveChatSandboxId,
  saveChatSessionCoord,
} from './coordStore'
import { resolveLocalChatCoord } from './localCoords'

/** A cloud task prefers its own sandbox, then the user's shared one; both empty make a new one. */
export async function chatGetSession(
  request: { topic_id: string; feature_type: string },
  provider: TaskType,
): Promise<SessionFeatureList> {
  const isLocal = provider === 'local'
  const coord = isLocal
    ? await resolveLocalChatCoord(request.topic_id)
    : getChatSessionCoord(request.topic_id, 'cloud')
  return {
    features: [
      {
        feature_type: request.feature_type,
        sandbox_id: coord?.sandbox_id || (isLocal ? 'local' : getChatSandboxId()),
        session_id: coord?.session_id ?? '',
      },
    ],
  }
}

export async function chatSetSession(binding: SessionBinding, provider: TaskType): Promise<void> {
  // The shared id also serves cloud tasks that have no entry yet: after saving 'sbx2' here, a new
  // task gets 'sbx2' with an empty session id.
  saveChatSandboxId(binding.sandbox_id)
  saveChatSessionCoord(binding.topic_id, binding, provider)
}
