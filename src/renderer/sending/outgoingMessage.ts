/** What every message has, wherever it is written. */
export interface OutgoingMessage {
  /** Given when it is first sent. */
  id?: string
  /** Unsent messages that their author took back, and has made this one of. */
  replaces?: string[]
  /** Asked of the agent, and shown in the bubble. */
  prompt: string
  attachments: readonly { readonly filePath?: string }[]
}
