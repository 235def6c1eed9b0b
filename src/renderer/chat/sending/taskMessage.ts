import type { TaskType } from '../../../shared/taskType'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import type { ComposerAttachment, InspirationChip, SkillReference } from '../../handOver/types'
import type { OutgoingMessage } from '../../sending/outgoingMessage'

/** What the user sends in a task, with all that was chosen for it at that moment. */
export interface TaskMessage extends OutgoingMessage {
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

export const titleOf = ({ title, prompt }: Pick<TaskMessage, 'title' | 'prompt'>): string =>
  title?.trim() || prompt.trim()
