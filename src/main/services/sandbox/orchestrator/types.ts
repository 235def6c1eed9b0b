import type { InitSessionParams as SessionParams } from '../../../../shared/hostServices'
import type { BusinessEventPayload } from '../../../../shared/reporting'
import type { TaskType } from '../../../../shared/taskType'
import type {
  ConversationRequest,
  SandboxConversation,
  SessionBinding,
  SessionFeatureList,
} from '../backend/types'
import type {
  ConnectInfo,
  NotificationListener,
  RestoreOptions,
  RestoreOutcome,
} from '../sessionClient'

/** Host callers may listen; a request of the page can't carry a callback. */
export interface InitSessionParams extends SessionParams {
  onNotification?: NotificationListener
}

/** Where coordinates and the conversation come from. */
export interface SessionIo {
  getSession(request: { topic_id: string; feature_type: string }): Promise<SessionFeatureList>
  setSession(binding: SessionBinding): Promise<void>
  getConversation(request: ConversationRequest): Promise<SandboxConversation | undefined>
}

export interface OrchestratorDeps extends SessionIo {
  /** Where the session really runs; a local task without a runtime runs in the cloud. */
  provider: TaskType
  connect(info: ConnectInfo): Promise<void>
  restore(info: ConnectInfo, options: RestoreOptions): Promise<RestoreOutcome | void>
  setModel(modelId: string): Promise<void>
  disconnect(): Promise<void>
  runOneShotPrompt(prompt: string, options: object): Promise<{ stopReason?: string }>
  listSandboxDir(link: string, folder: string, token: string, page?: number): Promise<unknown[]>
  getAuthToken(): Promise<string>
  getAuthEnterpriseId(): Promise<string>
  reportBusiness(event: BusinessEventPayload): void
  messageWarning(message: string): void
  /** For later, when it could not be stored. False for a session that is not worth it. */
  keepBinding?(binding: SessionBinding): boolean
  listSceneSkillCloudInjectionPlan?(): { sceneSlugs: string[]; excludedSlugs: string[] }
}
