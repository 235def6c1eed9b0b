import type { InitSessionResult } from '../../../../shared/hostServices'
import type { TaskType } from '../../../../shared/taskType'
import { hostLog } from '../../log/hostLog'
import type { SandboxConversation } from '../backend/types'
import type { RestoreOutcome } from '../sessionClient'
import { capabilitiesFor } from './capabilities'
import type { Capabilities } from './capabilities'
import { restoreWithInitSlot } from './restoreSlots'
import { bindSession, SESSION_NOT_KEPT } from './sessionBinding'
import { placeOf } from './sessionPlace'
import type { InitSessionParams, OrchestratorDeps } from './types'

const LOCAL_BINDING_PLACEHOLDER = 'local'

interface KnownCoordinate {
  sandboxId: string
  sessionId: string
  /** The store did not answer, so nothing may be written over what it holds. */
  probeFailed: boolean
}

async function probeCoordinate(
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

async function requestConversation(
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

export function resolveEffectiveSessionId(from: {
  shouldRestore: boolean
  existingSessionId: string
  conversationSessionId: string
  sessionKey?: string
  taskType: TaskType
}): string {
  if (from.shouldRestore) return from.existingSessionId
  if (from.conversationSessionId) return from.conversationSessionId
  return from.taskType === 'local' ? (from.sessionKey ?? '') : ''
}

async function open(
  params: InitSessionParams,
  conversation: SandboxConversation,
  knownSessionId: string,
  deps: OrchestratorDeps,
): Promise<RestoreOutcome> {
  const { sessionKey = '', onNotification, skipHistoryReplay } = params
  const listener = onNotification && { onNotification }
  if (!knownSessionId) {
    await deps.connect({ ...placeOf(conversation), ...listener })
    return {}
  }
  const place = placeOf(conversation, knownSessionId)
  const options = { skipHistoryReplay: Boolean(skipHistoryReplay) }
  const outcome = await restoreWithInitSlot(sessionKey, params.scene === 'chat', () =>
    deps.restore({ ...place, ...listener }, options),
  )
  return outcome ?? {}
}

function installedSlugs(conversation: SandboxConversation): string[] {
  const names = (conversation.installed_skills ?? []).flatMap((skill) => [
    skill.skill_slug,
    skill.skill_name,
  ])
  return [...new Set(names.filter((name): name is string => Boolean(name)))]
}

/** Finds or makes the agent session of a task, a canvas or a topic, and opens it. */
export async function initSession(
  params: InitSessionParams,
  deps: OrchestratorDeps,
): Promise<InitSessionResult> {
  const { sessionKey, selectedModel } = params
  const taskType = deps.provider
  const known = await probeCoordinate(params, deps)
  const capabilities = known.sandboxId
    ? {}
    : capabilitiesFor(params.expertList ?? [], params.conversationScene ?? params.scene, deps)
  const conversation = await requestConversation(params, known, capabilities, deps)

  const shouldRestore = Boolean(known.sessionId)
  const conversationSessionId = conversation.session_id ?? ''
  const sessionId = resolveEffectiveSessionId({
    shouldRestore,
    existingSessionId: known.sessionId,
    conversationSessionId,
    sessionKey,
    taskType,
  })
  const outcome = await open(params, conversation, known.sessionId, deps)
  deps.reportBusiness({
    name: 'session_init',
    topic_id: sessionKey,
    session_id: sessionId,
    sandbox_id: conversation.sandbox_id,
    init_mode: shouldRestore ? 'restore' : 'new',
  })

  if (selectedModel)
    await deps.setModel(selectedModel).catch((error: unknown) => {
      hostLog.warn('[sessionOrchestrator] setModel failed (non-blocking):', error)
    })

  if (sessionKey && !shouldRestore && (taskType === 'local' || conversationSessionId)) {
    const placeholder = taskType === 'local' ? LOCAL_BINDING_PLACEHOLDER : ''
    const binding = {
      topic_id: sessionKey,
      feature_type: params.featureType,
      session_id: conversationSessionId || placeholder,
      sandbox_id: conversation.sandbox_id || placeholder,
      runtime_id: conversation.id,
      runtime_mode: taskType,
    }
    if (known.probeFailed) deps.messageWarning(SESSION_NOT_KEPT)
    else await bindSession(deps, binding)
  }

  return {
    taskType,
    runtimeId: conversation.id,
    sessionId,
    sandboxId: conversation.sandbox_id,
    acpUrl: conversation.link,
    acpToken: conversation.token,
    dataEndpoint: conversation.e2b_data_endpoint ?? '',
    shouldRestore,
    installedSkillSlugs: installedSlugs(conversation),
    keyMismatch: Boolean(conversation.key_mismatch),
    historyLost: Boolean(outcome.historyLost),
    ...(outcome.lostSessionId && { lostSessionId: outcome.lostSessionId }),
    ...(outcome.isAnswering && { isAnswering: true }),
  }
}

export async function rebuildSession(
  params: InitSessionParams,
  deps: OrchestratorDeps,
): Promise<InitSessionResult> {
  await deps.disconnect().catch((error: unknown) => {
    hostLog.warn('[sessionOrchestrator] disconnect before rebuild failed:', error)
  })
  return initSession({ ...params, forceNew: true }, deps)
}
