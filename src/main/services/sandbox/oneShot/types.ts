import type { OneShotReply, OneShotSettings } from '../../../../shared/hostServices'
import type { SandboxConversation } from '../backend/types'

/** Host callers may also follow the prompt, or give it up. */
export interface OneShotOptions extends OneShotSettings {
  onChunk?(text: string): void
  onConversationReady?(conversation: SandboxConversation): void
  onRetryNotice?(attempt: number, maxRetries: number, reason: string): void
  isSuperseded?(): boolean
}

export interface OneShotResult extends OneShotReply {
  conversation: SandboxConversation
}
