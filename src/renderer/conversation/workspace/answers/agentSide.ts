import type { MessageStore } from '../../store/useMessageStore'

/** What answers need to know of the conversation that they belong to. */
export interface AgentSide {
  store: MessageStore
  /** Names the session to the host; undefined for the one that all cloud canvases share. */
  hostKey(): string | undefined
  report?(name: string, details: Record<string, string>): void
}
