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
import type { ConnectInfo } from '../sessionClient'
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
  const kind = kindForTask(taskType)
  const provider = kind.taskType
  if (normalizeTaskType(taskType) !== provider) forwardWarning(LOCAL_FALLBACK_WARNING)
  // Cloud canvases and topics share one client; everything else has its own.
  const hasOwnClient = scene === 'chat' || provider === 'local'
  const client = () => kind.clientFor(hasOwnClient ? sessionKey : DEFAULT_SESSION_KEY)
  const listened = (info: ConnectInfo) => ({ onNotification: forwardNotification, ...info })
  const channel = resolveChannel(scene)
  return {
    provider,
    ...buildSessionIo(provider, channel, coordinateAdapters(channel, provider)),
    connect: (info) => client().connect(listened(info)),
    restore: (info, options) => client().restoreSession(listened(info), options),
    setModel: (modelId) => client().setModel(modelId),
    disconnect: () => client().disconnect(),
    runOneShotPrompt,
    listSandboxDir: listSandboxFiles,
    getAuthToken,
    getAuthEnterpriseId,
    reportBusiness,
    messageWarning: forwardWarning,
    listSceneSkillCloudInjectionPlan: getSceneSkillCloudInjectionPlan,
  }
}
