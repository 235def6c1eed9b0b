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
}

export type SessionConnectionState =
  'idle' | 'connecting' | 'connected' | 'reconnecting' | 'error' | 'disconnected'

/** Where a session's agent and files are reached. */
export interface SessionPlace {
  link: string
  token: string
  runtimeId: string
  sessionId: string
  sandboxId: string
  dataEndpoint: string
}

export interface RuntimeUpdateRequest {
  sandbox_id?: string
  runtime_id?: string
  skills?: SkillRef[]
  plugins?: PluginRef[]
}

export interface RuntimeUpdateReply {
  apply_status?: number | string
  installed_skills?: SkillRef[]
  installed_plugins?: PluginRef[]
  skipped_slugs?: string[]
  failed_reason?: string
}
