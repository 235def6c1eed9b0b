export interface PromptAttachment {
  uri: string
  name: string
  size?: number
  mimeType?: string
}

/** Options of a prompt request; `sessionKey` and `slotScope` steer the host and go no further. */
export interface PromptOptions {
  sessionKey?: string
  /** "chat" counts against the limit of concurrent chat prompts. */
  slotScope?: string
  model?: string
  _meta?: Record<string, unknown>
  expertSlug?: string
  systemPrompt?: string
  attachments?: PromptAttachment[]
  retry_of_dialogue_id?: string
  /** 0 or less switches the idle watchdog off. */
  idleTimeoutMs?: number
  timeoutMs?: number
  includeThinking?: boolean
}

/** Answered once the turn has ended. */
export interface PromptResult {
  stopReason?: string
  _meta?: Record<string, unknown>
}
