import type { HomeExpertLite } from '../handOver/homeExpert'
import type { ComposerAttachment, InspirationChip, SkillReference } from '../handOver/types'
import type { TaskType } from '../../shared/taskType'

/** What the user sends, with all that was chosen for it at that moment. */
export interface OutgoingMessage {
  /** Given when it is first sent. */
  id?: string
  /** Unsent messages that their author took back, and has made this one of. */
  replaces?: string[]
  /** Asked of the agent, and shown in the bubble. */
  prompt: string
  /** Names the task, when the prompt wraps the user's words. */
  title?: string
  attachments: ComposerAttachment[]
  inspirations: InspirationChip[]
  expert: HomeExpertLite | null
  skill: SkillReference | null
  systemHint?: string
  /** Where a task without a record is to run. */
  taskType?: TaskType
}

export const titleOf = ({ title, prompt }: Pick<OutgoingMessage, 'title' | 'prompt'>): string =>
  title?.trim() || prompt.trim()
