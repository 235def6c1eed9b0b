import type { TaskType } from '../taskType'

export interface SkillRef {
  skill_slug: string
  skill_name?: string
  /** Address of a skill package that the backend does not hold. */
  package_url?: string
}

export interface PluginRef {
  plugin_slug: string
  plugin_name?: string
}

export interface ExpertBinding {
  binding_type?: 'skill' | 'plugin'
  skill_slugs?: string[]
  plugins?: Array<{ plugin_slug?: string }>
}

export interface InitSessionParams {
  sessionKey?: string
  featureType: string
  /** "chat", "canvas" or a topic; decides the route, the coordinates and the restore slots. */
  scene: string
  /** Scene that the backend is told; `scene` when absent. */
  conversationScene?: string
  systemPrompt: string
  expertList: ExpertBinding[]
  selectedModel: string
  taskType: string
  forceNew?: boolean
  skipHistoryReplay?: boolean
}

export interface InitSessionResult {
  /** Where it runs, which may not be where it was meant to. */
  taskType: TaskType
  runtimeId: string
  sessionId: string
  sandboxId: string
  acpUrl: string
  acpToken: string
  dataEndpoint: string
  shouldRestore: boolean
  installedSkillSlugs: string[]
  keyMismatch: boolean
  historyLost: boolean
  lostSessionId?: string
  /** The agent still works on what was asked before the page was loaded anew. */
  isAnswering?: boolean
}

export type SessionConnectionState =
  'idle' | 'connecting' | 'connected' | 'reconnecting' | 'error' | 'disconnected'

/** A new session of an agent, for the default client. */
export interface ConnectRequest {
  runtimeInfo: {
    runtimeId: string
    acpUrl: string
    acpToken: string
    sandboxId?: string
    /** Address of the sandbox's files. */
    sandboxDomain?: string
    /** A session that the backend has already made. */
    sessionId?: string
  }
}

/** An existing session, for the default client. */
export interface RestoreRequest {
  baseUrl: string
  /** The agent's token, also when `acpToken` is left out. */
  apiKey: string
  acpToken?: string
  runtimeId: string
  sessionId: string
  sandboxId?: string
  sandboxDomain?: string
}

export interface RuntimeUpdateRequest {
  sandbox_id?: string
  runtime_id?: string
  skills?: SkillRef[]
  plugins?: PluginRef[]
  /** Absent adds to what is installed, 3 removes the listed skills. */
  mode?: number
}

export interface RuntimeUpdateReply {
  apply_status?: number | string
  installed_skills?: SkillRef[]
  installed_plugins?: PluginRef[]
  skipped_slugs?: string[]
  failed_reason?: string
  /** Of a removal: skills whose folder is still there. */
  cleanup_failed_slugs?: string[]
}

/** Whether the agent that asked has taken the answer. */
export interface AnswerOutcome {
  ok: boolean
  reason?: string
}

export interface ApprovalAnswer {
  requestId: string
  decision: 'allow' | 'deny'
  sessionKey?: string
}

export type AttachmentOutcome =
  { ok: true; mediaType: string; name: string; base64: string } | { ok: false; error: string }
