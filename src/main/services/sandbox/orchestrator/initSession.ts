/*
 * Turns a stored place, or the lack of one, into an open agent session. The probe comes first,
 * because its result decides which sandbox is asked for, whether skills are sent along, and
 * whether the session is restored or connected. Once the session is open, the run is reported, the
 * model is set and a new session is bound. A rebuild disconnects and then takes the same path with
 * forceNew set.
 */
import type { InitSessionResult } from '../../../../shared/hostServices'
import type { TaskType } from '../../../../shared/taskType'
import { hostLog } from '../../log/hostLog'
import type { SandboxConversation } from '../backend/types'
import type { RestoreOutcome } from '../sessionClient'
import { capabilitiesFor } from './capabilities'
import { probeCoordinate } from './knownCoordinate'
import { requestConversation } from './requestConversation'
import { restoreWithInitSlot } from './restoreSlots'
import { bindNewSession } from './sessionBinding'
import { placeOf } from './sessionPlace'
import type { InitSessionParams, OrchestratorDeps } from './types'

function resolveEffectiveSessionId(from: {
  shouldRestore: boolean
  existingSessionId: string
  conversationSessionId: string
  sessionKey?: string
  taskType: TaskType
}): string {
  // The stored session wins over the one in the backend's answer: 'past' stored and 'fresh'
  // answered gives 'past'.
  if (from.shouldRestore) return from.existingSessionId
  if (from.conversationSessionId) return from.conversationSessionId
  // A local task falls back to its own key; a cloud task is left with an empty id.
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
  // Connecting yields no outcome, so historyLost ends up false for a new session.
  if (!knownSessionId) {
    await deps.connect({ ...placeOf(conversation), ...listener })
    return {}
  }
  const place = placeOf(conversation, knownSessionId)
  const options = { skipHistoryReplay: Boolean(skipHistoryReplay) }
  // The restore is handed over as a function, so it does not start before restoreWithInitSlot
  // calls it.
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
  // A failed probe also leaves sandboxId empty, so that run is given capabilities like a new
  // sandbox.
  const capabilities = known.sandboxId
    ? {}
    : capabilitiesFor(params.expertList ?? [], params.conversationScene ?? params.scene, deps)
  const conversation = await requestConversation(params, known, capabilities, deps)

  // A sandbox can be known without a session: a chat with forceNew connects to a new session in
  // its old sandbox.
  const shouldRestore = Boolean(known.sessionId)
  const sessionId = resolveEffectiveSessionId({
    shouldRestore,
    existingSessionId: known.sessionId,
    conversationSessionId: conversation.session_id ?? '',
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

  // Comes after opening, since the model is set on the live session. A failure is only logged.
  if (selectedModel)
    await deps.setModel(selectedModel).catch((error: unknown) => {
      hostLog.warn('[sessionOrchestrator] setModel failed (non-blocking):', error)
    })

  // Binding waits until the session is open, so a failed opening leaves the stored place as it
  // was.
  if (!shouldRestore) await bindNewSession(params, conversation, known, deps)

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
  // A failed disconnect is logged and must not stop the rebuild.
  await deps.disconnect().catch((error: unknown) => {
    hostLog.warn('[sessionOrchestrator] disconnect before rebuild failed:', error)
  })
  // The copy leaves the caller's params unchanged. A chat keeps its sandbox, while other scenes
  // ask for a new one.
  return initSession({ ...params, forceNew: true }, deps)
}
