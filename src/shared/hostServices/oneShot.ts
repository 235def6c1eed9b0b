import type { ContentBlock } from '../session'
import type { PluginRef, SkillRef } from './sessions'

export type OneShotPrompt = string | ContentBlock[]

/** A single prompt in a session of its own. */
export interface OneShotSettings {
  scene?: string
  /** Scene of the conversation request; `scene` when absent. */
  conversationScene?: string
  systemPrompt?: string
  /** "reuse-sandbox" works in `sandboxId`, anything else in a new sandbox. */
  mode?: string
  sandboxId?: string
  skills?: SkillRef[]
  plugins?: PluginRef[]
  logPrefix?: string
  model?: string
  /** Loaded on the first attempt in place of the conversation's own session. */
  sessionId?: string
  forceNewSession?: boolean
  maxRetries?: number
  retryDelayMs?: number
  /** When given, the outcome is reported as a task result. */
  taskId?: string
  taskType?: string
  includeThinking?: boolean
}

export interface OneShotRequest {
  promptText: OneShotPrompt
  options?: OneShotSettings
}

export interface OneShotReply {
  answer: string
  runtimeId: string
  sessionId: string
  sandboxId: string
  stopReason: string
}
