import type {
  ComposerAttachment,
  ComposerState,
  InspirationChip,
  SkillReference,
} from '../../handOver/types'

/** Something in the text that is no text. */
export type ComposerChip =
  | { kind: 'attachment'; id: string; data: ComposerAttachment }
  | { kind: 'inspiration'; id: string; data: InspirationChip }
  | { kind: 'skill'; id: string; data: SkillReference }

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
