/*
 * Reads and writes which sandbox session belongs to a topic or a canvas. Replies are treated as
 * partial and filled with empty values, so callers test for emptiness and not for undefined.
 * Request errors pass through to the caller.
 */
import { SANDBOX_BASE } from './conversationApi'
import { get, post } from '../../backend/requestClient'
import type { CanvasRuntime, SessionBinding, SessionFeatureList } from './types'

export async function setCloudAgentSession(binding: SessionBinding): Promise<void> {
  await post({ url: `${SANDBOX_BASE}/topic/cloud-agent/set-session`, data: binding })
}

export async function getCloudAgentSession(params: {
  topic_id: string
  feature_type: string
}): Promise<SessionFeatureList> {
  const url = `${SANDBOX_BASE}/topic/cloud-agent/get-session`
  const reply = await get<Partial<SessionFeatureList>>({ url, params })
  // An empty reply and a reply without features both give an empty list.
  return { features: reply?.features ?? [] }
}

export async function getCanvasRuntimeApi(canvasId: number): Promise<CanvasRuntime> {
  const reply = await get<Partial<CanvasRuntime>>({
    url: '/zobrin/canvas/v1/runtime',
    params: { canvas_id: canvasId },
  })
  // A canvas for which the backend returns nothing gives three empty strings, not an error.
  return {
    sandbox_id: reply?.sandbox_id ?? '',
    corvale_session_id: reply?.corvale_session_id ?? '',
    runtime_mode: reply?.runtime_mode ?? '',
  }
}

/** The backend keeps the first runtime mode bound to a canvas and ignores later ones. */
export async function bindCanvasRuntimeApi(binding: {
  canvas_id: number
  runtime_id: string
  sandbox_id: string
  corvale_session_id: string
  runtime_mode?: string
}): Promise<void> {
  const { runtime_mode: mode, ...rest } = binding
  // A blank mode is left out of the body altogether, so a bind without a mode doesn't send an
  // empty one as the first.
  const data = mode ? { ...rest, runtime_mode: mode } : rest
  await post({ url: '/zobrin/canvas/v1/runtime/bind', data })
}
