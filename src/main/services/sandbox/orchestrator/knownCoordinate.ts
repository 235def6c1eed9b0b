import { hostLog } from '../../log/hostLog'
import type { InitSessionParams, OrchestratorDeps } from './types'

/** Where a task's session was last. */
export interface KnownCoordinate {
  sandboxId: string
  sessionId: string
  /** The store did not answer, so nothing may be written over what it holds. */
  probeFailed: boolean
}

export async function probeCoordinate(
  params: InitSessionParams,
  deps: OrchestratorDeps,
): Promise<KnownCoordinate> {
  const { sessionKey, scene, featureType, forceNew } = params
  const unknown = { sandboxId: '', sessionId: '', probeFailed: false }
  // A chat task stays in its sandbox even when its session is made anew.
  if (!sessionKey || (scene !== 'chat' && forceNew)) return unknown
  try {
    const request = { topic_id: sessionKey, feature_type: featureType }
    const { features } = await deps.getSession(request)
    const feature =
      scene === 'chat' ? features[0] : features.find((one) => one.feature_type === featureType)
    if (!feature?.sandbox_id) return unknown
    const sessionId = forceNew ? '' : (feature.session_id ?? '')
    return { sandboxId: feature.sandbox_id, sessionId, probeFailed: false }
  } catch (error) {
    const text = (error as { msg?: string }).msg || (error as Error).message
    hostLog.warn('[sessionOrchestrator] getSession failed, will create a fresh session:', text)
    return { ...unknown, probeFailed: true }
  }
}
