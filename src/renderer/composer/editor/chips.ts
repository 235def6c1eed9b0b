import type {
  ComposerAttachment,
  ComposerState,
  InspirationChip,
  SkillReference,
} from '../../handOver/types'

/** Something of the message that its page keeps, and shows before the text. */
export interface PageChip {
  key: string
  /** Part of what it shows; it is drawn anew when that changes. */
  status?: string
  draw(): HTMLElement
  /** The user has taken it out of the message. */
  remove(): void
}

/** Something that the user has put into the text. */
export type TextChip =
  | { kind: 'attachment'; id: string; data: ComposerAttachment }
  | { kind: 'inspiration'; id: string; data: InspirationChip }
  | { kind: 'skill'; id: string; data: SkillReference }

/** Something in the text that is no text. */
export type ComposerChip = TextChip | { kind: 'page'; id: string; data: PageChip }

const MENTION_PREFIX = 'mention:'

export const mentionChip = (skill: SkillReference): ComposerChip => ({
  kind: 'skill',
  id: MENTION_PREFIX + skill.slug,
  data: skill,
})

/** A mention is part of the text; any other skill chip is the skill of the whole prompt. */
export const isSkillMentionChip = ({ kind, id }: ComposerChip) =>
  kind === 'skill' && id.startsWith(MENTION_PREFIX)

const attachmentChip = (data: ComposerAttachment): ComposerChip => ({
  kind: 'attachment',
  id: data.id,
  data,
})

/** The chips that stand before the text when a document is built from a state. */
export const leadingChips = (state: ComposerState): ComposerChip[] => [
  ...(state.skill ? [{ kind: 'skill' as const, id: 'skill', data: state.skill }] : []),
  ...state.attachments.map(attachmentChip),
  ...state.inspirationChips.map((data) => ({ kind: 'inspiration' as const, id: data.id, data })),
]
