import type { TaskType } from '../../shared/taskType'
import type { HomeExpertLite } from './homeExpert'
import type { ComposerAttachment, InspirationChip, SkillReference } from './types'

/** The first message of a new task, on its way from the home page to the chat page. */
export interface HomeDraft {
  /** Under which the message is kept already. */
  messageId?: string
  prompt: string
  mode: 'Craft' | 'Plan' | 'Ask'
  scene: string
  taskId: string
  sessionId: string
  expert: HomeExpertLite | null
  skill: SkillReference | null
  attachments: ComposerAttachment[]
  inspirations: InspirationChip[]
  /** For a task that could not be recorded. */
  taskType?: TaskType
}

export interface PendingExpertSelection {
  expert: HomeExpertLite
  /** Becomes the text of the composer. */
  question?: string
}

/** A text that another page prepares for the home composer. */
export interface PendingCompose {
  prompt: string
  caretOffset?: number
  skillSlug?: string
  mentionSkills?: SkillReference[]
  /** For the next message alone; never shown. */
  systemHint?: string
}

export interface CrossPageComposerState {
  prompt: string
  caretOffset?: number
  skill: SkillReference | null
  mentions: SkillReference[]
  systemHint?: string
}
