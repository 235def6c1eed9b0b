/** A message of the earlier chat. */
export interface ChatMessage {
  role: string
  content: string
  /** Milliseconds since the epoch. */
  time: number
}

export interface Conversation {
  /** Oldest first. */
  messages: ChatMessage[]
}

/** What a page with the earlier chat offers through `AppState`; this program's own page has none of it. */
interface ChatShell {
  findConversation(chatId: string): Conversation | undefined
  getConversationMessages(chatId: string): ChatMessage[]
  addMessageToConversation(chatId: string, message: ChatMessage): void
  saveConversations(): void
  removeStreamingSession(sessionId: string): void
}

export const chatShell = () => (window.AppState ?? {}) as Partial<ChatShell>
