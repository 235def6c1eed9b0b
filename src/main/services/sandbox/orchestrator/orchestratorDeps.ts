import { normalizeTaskType } from '../../../../shared/taskType'
import type { TaskType } from '../../../../shared/taskType'
import { getCurrentUserId } from '../../auth/signedIn'
import { reportBusiness } from '../../report'
import { getAuthEnterpriseId, getAuthToken } from '../authReaders'
import { getCloudAgentSession, setCloudAgentSession } from '../backend/bindingApi'
import { getCloudAgentConversation } from '../backend/conversationApi'
import { superseded } from '../cloud/superseded'
import { canvasGetSession, canvasSetSession } from '../coords/canvasCoords'
import { chatGetSession, chatSetSession } from '../coords/chatCoords'
import { getSceneSkillCloudInjectionPlan } from '../coords/sceneSkills'
import { keepBinding } from '../coords/waitingBindings'
import { listSandboxFiles } from '../files/listing'
import { forwardNotification, forwardWarning } from '../notifications'
import { runOneShotPrompt } from '../oneShot/runOneShotPrompt'
import type { ConnectInfo, SessionClient } from '../sessionClient'
import { DEFAULT_SESSION_KEY } from '../sessionKey'
import { kindForTask } from '../sessionKinds'
import { buildSessionIo, resolveChannel } from './sessionIo'
import type { Channel } from './sessionIo'
import type { OrchestratorDeps, SessionIo } from './types'

const LOCAL_FALLBACK_WARNING = '本地运行时不可用（未安装或版本不匹配），本次对话已回退到云端沙箱'

const coordinateAdapters = (channel: Channel, provider: TaskType): SessionIo => {
  const getConversation = getCloudAgentConversation
  if (channel === 'canvas')
    return { getSession: canvasGetSession, setSession: canvasSetSession, getConversation }
  if (channel === 'topic')
    return { getSession: getCloudAgentSession, setSession: setCloudAgentSession, getConversation }
  return {
    getSession: (request) => chatGetSession(request, provider),
    setSession: (binding) => chatSetSession(binding, provider),
    getConversation,
  }
}

/** Where a session of this scene keeps its place, and who connects it. */
export function buildOrchestratorDeps(
  scene: string,
  sessionKey?: string,
  taskType?: string,
): OrchestratorDeps {
  const kind = kindForTask(taskType, sessionKey)
  const provider = kind.taskType
  if (normalizeTaskType(taskType) !== provider) forwardWarning(LOCAL_FALLBACK_WARNING)
  // Cloud canvases and topics share one client; everything else has its own.
  const hasOwnClient = scene === 'chat' || provider === 'local'
  const owner = getCurrentUserId()
  const isOwner = () => getCurrentUserId() === owner
  /** What was begun for one user must not end up with the next. */
  function client(): SessionClient {
    if (!isOwner()) throw superseded()
    return kind.clientFor(hasOwnClient ? sessionKey : DEFAULT_SESSION_KEY)
  }
  const listened = (info: ConnectInfo) => ({ onNotification: forwardNotification, ...info })
  const channel = resolveChannel(scene)
  const io = buildSessionIo(provider, channel, coordinateAdapters(channel, provider))
  return {
    provider,
    ...io,
    setSession: async (binding) => void (isOwner() && (await io.setSession(binding))),
    connect: async (info) => client().connect(listened(info)),
    restore: async (info, options) => client().restoreSession(listened(info), options),
    setModel: async (modelId) => client().setModel(modelId),
    disconnect: async () => client().disconnect(),
    runOneShotPrompt,
    listSandboxDir: listSandboxFiles,
    getAuthToken,
    getAuthEnterpriseId,
    reportBusiness,
    messageWarning: forwardWarning,
    keepBinding: (binding) => channel === 'canvas' && isOwner() && keepBinding(binding),
    listSceneSkillCloudInjectionPlan: getSceneSkillCloudInjectionPlan,
  }
}
