/*
 * Assembles the dependencies that the session orchestrator works with, all aimed at the cloud. The
 * scene picks a channel, and the channel picks the store where a session's place is read and
 * written. Scene and session key together pick the registry entry that the calls on a live session
 * go to. The remaining entries are plain functions handed through, so the orchestrator can be
 * tested with others in their place.
 */
import { normalizeTaskType } from '../../../../shared/taskType'
import type { TaskType } from '../../../../shared/taskType'
import { reportBusiness } from '../../report'
import { getAuthEnterpriseId, getAuthToken } from '../authReaders'
import { getCloudAgentSession, setCloudAgentSession } from '../backend/bindingApi'
import { getCloudAgentConversation } from '../backend/conversationApi'
import { canvasGetSession, canvasSetSession } from '../coords/canvasCoords'
import { chatGetSession, chatSetSession } from '../coords/chatCoords'
import { getSceneSkillCloudInjectionPlan } from '../coords/sceneSkills'
import { listSandboxFiles } from '../files/listing'
import { forwardNotification, forwardWarning } from '../notifications'
import { runOneShotPrompt } from '../oneShot/runOneShotPrompt'
import { getSessionFor } from '../sessionRegistry'
import { DEFAULT_SESSION_KEY } from '../sessionKey'
import { buildSessionIo, resolveChannel } from './sessionIo'
import type { Channel } from './sessionIo'
import type { OrchestratorDeps, SessionIo } from './types'

const LOCAL_FALLBACK_WARNING = '本地运行时不可用（未安装或版本不匹配），本次对话已回退到云端沙箱'

const coordinateAdapters = (channel: Channel, provider: TaskType): SessionIo => {
  const getConversation = getCloudAgentConversation
  // Any channel that is neither canvas nor topic ends up with the chat store at the bottom.
  if (channel === 'canvas')
    return { getSession: canvasGetSession, setSession: canvasSetSession, getConversation }
  if (channel === 'topic')
    return { getSession: getCloudAgentSession, setSession: setCloudAgentSession, getConversation }
  return {
    // The chat functions take the provider as a second argument, so it is bound here and all three
    // stores can be called in the same way.
    getSession: (request) => chatGetSession(request, provider),
    setSession: (binding) => chatSetSession(binding, provider),
    getConversation,
  }
}

/** Where a session of this scene and kind keeps its place, and who connects it. */
export function buildOrchestratorDeps(
  scene: string,
  sessionKey?: string,
  taskType?: string,
): OrchestratorDeps {
  // The wish serves only to decide on the warning; it does not change the provider. A 'local' task
  // is therefore read, stored and reported as 'cloud'.
  const wanted = normalizeTaskType(taskType)
  // No runtime is on this machine, so the whole call goes the way of a cloud task.
  const provider: TaskType = 'cloud'
  if (wanted === 'local') forwardWarning(LOCAL_FALLBACK_WARNING)
  // A chat with key 'k1' gets the route 'k1'. A chat without a key and every other scene share the
  // default route, even if they pass a key.
  const routeKey = scene === 'chat' && sessionKey ? sessionKey : DEFAULT_SESSION_KEY
  const channel = resolveChannel(scene)
  return {
    provider,
    ...buildSessionIo(provider, channel, coordinateAdapters(channel, provider)),
    connect: ({ runtimeInfo, onNotification }) =>
      getSessionFor(routeKey).connect({
        link: runtimeInfo.acpUrl,
        token: runtimeInfo.acpToken,
        runtimeId: runtimeInfo.runtimeId,
        sessionId: runtimeInfo.sessionId,
        sandboxId: runtimeInfo.sandboxId,
        dataEndpoint: runtimeInfo.sandboxDomain,
        onNotification: onNotification ?? forwardNotification,
      }),
    restore: (request) =>
      getSessionFor(routeKey).restoreSession(
        {
          link: request.baseUrl,
          token: request.acpToken,
          runtimeId: request.runtimeId,
          sessionId: request.sessionId,
          sandboxId: request.sandboxId,
          dataEndpoint: request.sandboxDomain,
          onNotification: request.onNotification ?? forwardNotification,
        },
        { skipHistoryReplay: request.skipHistoryReplay },
      ),
    // The entry is looked up at the time of the call and not when the dependencies are built, so
    // no session object is held here.
    setModel: (modelId) => getSessionFor(routeKey).setModel(modelId),
    disconnect: () => getSessionFor(routeKey).disconnect(),
    runOneShotPrompt,
    listSandboxDir: listSandboxFiles,
    getAuthToken,
    getAuthEnterpriseId,
    reportBusiness,
    messageWarning: forwardWarning,
    listSceneSkillCloudInjectionPlan: getSceneSkillCloudInjectionPlan,
  }
}
