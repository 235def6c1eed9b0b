/*
 * Describes what is exchanged with the backend, in its own snake case names. A conversation
 * request is answered with the place of the sandbox, and a session binding stores what the feature
 * list later reads back. These are compile-time types, so a reply isn't checked against them.
 */
import type { PluginRef, SkillRef } from '../../../../shared/hostServices'
import type { TaskType } from '../../../../shared/taskType'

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

interface SessionFeature {
  feature_type: string
  sandbox_id: string
  session_id: string
  /**
   * Read back as plain text, although SessionBinding writes a TaskType, so it has to be narrowed
   * before use as one.
   */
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

/**
 * getCanvasRuntimeApi fills absent fields with '', so an empty string means that the backend gave
 * no value.
 */
export interface CanvasRuntime {
  sandbox_id: string
  corvale_session_id: string
  runtime_mode: string
}
