import type { ContentBlock } from '../../../../shared/session'
import type { PluginRef, SandboxConversation, SkillRef } from '../backend/types'

export interface OneShotOptions {
  scene?: string
  /** Scene of the conversation request; `scene` when absent. */
  conversationScene?: string
  systemPrompt?: string
  /** "reuse-sandbox" works in `sandboxId`, anything else in a new sandbox. */
  mode?: string
  sandboxId?: string
  skills?: SkillRef[]
  plugins?: PluginRef[]
  onChunk?(text: string): void
  logPrefix?: string
  onConversationReady?(conversation: SandboxConversation): void
  model?: string
  /** Loaded on the first attempt in place of the conversation's own session. */
  sessionId?: string
  forceNewSession?: boolean
  maxRetries?: number
  retryDelayMs?: number
  onRetryNotice?(attempt: number, maxRetries: number, reason: string): void
  /** When given, the outcome is reported as a task result. */
  taskId?: string
  taskType?: string
  isSuperseded?(): boolean
  includeThinking?: boolean
}

export interface OneShotResult {
  answer: string
  runtimeId: string
  sessionId: string
  sandboxId: string
  conversation: SandboxConversation
  stopReason: string
}

export type OneShotPrompt = string | ContentBlock[]
