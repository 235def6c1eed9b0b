import { setTimeout as wait } from 'node:timers/promises'
import { hostLog } from '../../log/hostLog'
import type { SandboxConversation, SessionBinding } from '../backend/types'
import type { KnownCoordinate } from './knownCoordinate'
import type { InitSessionParams, OrchestratorDeps } from './types'

/** Pauses after the first and the second failure; the third gives up. */
const BIND_PAUSES_MS = [1_000, 2_000]

const SESSION_NOT_KEPT = '会话绑定失败，本次对话不会被保留，请稍后重新进入页面'

/** Stores where the session is. The session stays usable when that fails. */
async function bindSession(deps: OrchestratorDeps, binding: SessionBinding): Promise<void> {
  for (let attempt = 0; ; attempt++)
    try {
      await deps.setSession(binding)
      return
    } catch (error) {
      const pause = BIND_PAUSES_MS[attempt]
      hostLog.warn(`[sessionOrchestrator] setSession failed (attempt ${attempt + 1}):`, error)
      if (pause === undefined) break
      await wait(pause)
    }
  hostLog.error(`[sessionOrchestrator] session of ${binding.topic_id} could not be bound`)
  deps.reportBusiness({
    name: 'session_bind_failed',
    scene: 'chat',
    topic_id: binding.topic_id,
    sandbox_id: binding.sandbox_id,
    session_id: binding.session_id,
  })
  if (!deps.keepBinding?.(binding)) deps.messageWarning(SESSION_NOT_KEPT)
}

/** In place of what a runtime on this machine has none of. */
const LOCAL_PLACEHOLDER = 'local'

/** Lets the task find its new session again, unless an older one may be written over by that. */
export async function bindNewSession(
  { sessionKey, featureType }: InitSessionParams,
  conversation: SandboxConversation,
  { probeFailed }: KnownCoordinate,
  deps: OrchestratorDeps,
): Promise<void> {
  const isLocal = deps.provider === 'local'
  if (!sessionKey || !(isLocal || conversation.session_id)) return
  if (probeFailed) return deps.messageWarning(SESSION_NOT_KEPT)
  const placeholder = isLocal ? LOCAL_PLACEHOLDER : ''
  await bindSession(deps, {
    topic_id: sessionKey,
    feature_type: featureType,
    session_id: conversation.session_id || placeholder,
    sandbox_id: conversation.sandbox_id || placeholder,
    runtime_id: conversation.id,
    runtime_mode: deps.provider,
  })
}
