import type { TaskType } from '../../shared/taskType'
import type { HomeExpertLite } from './homeExpert'

/** A skill as the composer names it. */
export interface SkillReference {
  slug: string
  name: string
}

/** A picture or file in the composer. Records are replaced, never changed, so everybody may share them. */
export interface ComposerAttachment {
  readonly id: string
  readonly type: 'image' | 'file'
  /** The name that the user knows. */
  readonly name: string
  readonly size: number
  readonly mediaType: string
  /** A path on this machine, or a web address. */
  readonly filePath?: string
  readonly dataUrl?: string
  /** Only when the bytes were converted and go under another name. */
  readonly uploadName?: string
}

/** A picture from the user's inspiration collection, with its tips. */
export interface InspirationChip {
  readonly id: string
  readonly image_id: number
  readonly image_url: string
  readonly title: string
  readonly inspire_list: string[]
}

/** What the composer holds. */
export interface ComposerState {
  text: string
  attachments: ComposerAttachment[]
  inspirationChips: InspirationChip[]
  /** The skill that the whole prompt is for. */
  skill: SkillReference | null
  /** Skills that the text names. */
  mentionSkills: SkillReference[]
}

/** What the composer hands to its page: the message, and all that was chosen for it. */
export interface ComposerSubmission {
  text: string
  attachments: ComposerAttachment[]
  inspirations: InspirationChip[]
  expert: HomeExpertLite | null
  skill: SkillReference | null
}

/** Unsent content that a page keeps. */
export interface ComposerDraft {
  prompt: string
  expert: HomeExpertLite | null
  skill: SkillReference | null
  attachments: ComposerAttachment[]
  inspirationChips: InspirationChip[]
  taskType?: TaskType
  /** Sent before and returned: they are kept until this goes out in their place. */
  returned?: string[]
}
