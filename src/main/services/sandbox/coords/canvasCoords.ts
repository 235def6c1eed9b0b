/*
 * Finds and stores which sandbox and session belong to a canvas. The canvas binding decides: a
 * local one is first resolved through the sessions on this machine, with the canvas id as key, and
 * a cloud one is returned as it stands.
 */
import { hostLog } from '../../log/hostLog'
import type { SessionBinding, SessionFeatureList } from '../backend/types'
import { resolveLocalChatCoord } from './localCoords'
import { bindCanvas, findCanvasRuntime } from './waitingBindings'

export async function canvasGetSession(request: {
  topic_id: string
  feature_type: string
}): Promise<SessionFeatureList> {
  const bound = await findCanvasRuntime(request.topic_id)
  const feature = { feature_type: request.feature_type, runtime_mode: bound.runtime_mode }
  if (bound.runtime_mode === 'local' || bound.corvale_session_id === 'local')
    try {
      const coord = await resolveLocalChatCoord(request.topic_id)
      if (coord?.session_id)
        return { features: [{ ...feature, sandbox_id: 'local', session_id: coord.session_id }] }
    } catch (error) {
      // Not rethrown: a failed lookup, like one that finds nothing, falls through to the ids from
      // the binding.
      hostLog.warn('[sandboxService] 本地画布会话解析失败:', error)
    }
  return {
    features: [{ ...feature, sandbox_id: bound.sandbox_id, session_id: bound.corvale_session_id }],
  }
}

export async function canvasSetSession(binding: SessionBinding): Promise<void> {
  if (!binding.sandbox_id) {
    const key = binding.topic_id
    hostLog.info(`[sandboxService] canvasSetSession 跳过（本地画布无沙箱坐标） canvas=${key}`)
    return
  }
  await bindCanvas(binding)
}
