import type { TaskType } from '../../../../shared/taskType'
import type { SandboxConversation } from '../backend/types'
import type { SessionIo } from './types'

export type Channel = 'canvas' | 'chat' | 'topic'

export const LOCAL_SANDBOX_ID = 'local'

export const resolveChannel = (scene: string): Channel =>
  scene === 'canvas' || scene === 'chat' ? scene : 'topic'

/** A local task has no cloud conversation. */
const emptyConversation: SandboxConversation = {
  id: '',
  link: '',
  token: '',
  sandbox_id: LOCAL_SANDBOX_ID,
  session_id: '',
  e2b_data_endpoint: '',
}

export function buildSessionIo(
  provider: TaskType,
  channel: Channel,
  adapters: SessionIo,
): SessionIo {
  if (provider === 'cloud') return adapters
  return {
    getSession:
      channel === 'topic'
        ? async ({ feature_type }) => ({
            features: [{ feature_type, sandbox_id: LOCAL_SANDBOX_ID, session_id: '' }],
          })
        : adapters.getSession,
    // Only the backend keeps a local canvas; the runtime writes a chat's coordinate itself.
    setSession: channel === 'canvas' ? adapters.setSession : async () => {},
    getConversation: async () => emptyConversation,
  }
}
