import type { Ref, ShallowRef } from 'vue'
import type { ExpertBinding } from '../../../shared/hostServices'
import type { ContentBlock } from '../../../shared/session'
import type { TaskType } from '../../../shared/taskType'
import type { ChatFileRef, ChatImageRef, ChatTurn, InspirationItem } from '../chatTurn'
import type { TurnMeta } from '../store/lifecycle/newTurn'
import type { MessageStore } from '../store/useMessageStore'

/** How a turn ended, for the task list. */
export type TurnOutcome = 'end_turn' | 'waiting_user' | 'error' | 'cancelled'

/** What a new agent session is told; one that exists keeps what it has. */
export interface SessionInit {
  systemPrompt?: string
  expertList?: ExpertBinding[]
}

export interface EnsureSessionOptions {
  /** The turns shown came from the cache, and give way to those that the agent replays. */
  replaceLocalHistory?: boolean
  /** The turns are shown already. */
  skipHistoryReplay?: boolean
}

export interface ChatSessionMeta {
  /** The agent's session; empty while unknown. */
  sessionId: string
  sandboxId: string
  /** Slugs and names. */
  installedSkillSlugs: string[]
  /** The agent could not bring the earlier conversation back. */
  historyLost?: true
  lostSessionId?: string
}

export interface ChatSendOptions extends SessionInit {
  /** The whole prompt; goes before the text and the images. */
  contentBlocks?: ContentBlock[]
  imageBlocks?: ContentBlock[]
  /** The user's own words, which the bubble shows; may be empty. */
  userInput?: string
  /** The bubble's text when there are no such words. */
  displayText?: string
  images?: ChatImageRef[]
  files?: ChatFileRef[]
  inspirations?: InspirationItem[]
  skill?: { slug: string; name: string }
  /** What the turn remembers besides. */
  turnMeta?: TurnMeta
  expertName?: string
  agentId?: number
  /** Local tasks: empty unbinds the expert, absent leaves the binding. */
  expertSlug?: string
  /** The agent has the message, and will tell it again with the conversation's past. */
  onReceived?(): void
  /** Brings the chosen skills into the session before the prompt. */
  syncSkills?(session: ChatSessionMeta): Promise<unknown>
}

export interface WorkspaceState {
  /** A turn is being sent or answered. */
  isPrompting: Ref<boolean>
  /** Its prompt has gone out; false while the session is still being connected. */
  isPromptSent: Ref<boolean>
  /** Why the last send or answer failed. */
  sendError: Ref<string>
  isInitializing: Ref<boolean>
  isInitialized: Ref<boolean>
  /** The connection went in the middle of an answer, and the agent goes on without this page. */
  isBehind: Ref<boolean>
  /** Turns to show while what the agent tells of them takes their place. */
  standIns: ShallowRef<ChatTurn[] | undefined>
}

/** For those who only read the conversation. */
export interface ShownTurns {
  taskId(): string
  store: { turns: ChatTurn[] }
}

/** What the parts of one conversation's driver share. */
export interface WorkspaceContext extends WorkspaceState {
  taskId(): string
  taskType(): TaskType
  /** Empty leaves the choice to the agent. */
  uiModelId(): string
  store: MessageStore
  onTurnEnd(outcome: TurnOutcome): void
}
