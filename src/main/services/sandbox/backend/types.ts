import type { TaskType } from '../../../../shared/taskType'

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

export interface ConversationRequest {
  /** Absent or blank: the backend creates a new sandbox. */
  sandbox_id?: string
  scene?: string
  system_prompt?: string
  skills?: SkillRef[]
  plugins?: PluginRef[]
  token: string
  enterprise_id: string
  force_new_session?: boolean
}

/** Where a cloud agent and its sandbox are reached. */
export interface SandboxConversation {
  id: string
  link: string
  token: string
  sandbox_id: string
  session_id: string
  e2b_data_endpoint: string
  installed_skills?: SkillRef[]
  key_mismatch?: boolean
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

export interface SessionFeature {
  feature_type: string
  sandbox_id: string
  session_id: string
  runtime_mode?: string
}

export interface SessionFeatureList {
  features: SessionFeature[]
}

export interface SessionBinding {
  topic_id: string
  feature_type?: string
  sandbox_id: string
  session_id: string
  runtime_id?: string
  runtime_mode?: TaskType
}

export interface CanvasRuntime {
  sandbox_id: string
  corvale_session_id: string
  runtime_mode: string
}
