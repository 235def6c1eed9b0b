import { hasSendableContent } from '../../handOver/emptyState'
import type { ComposerDraft } from '../../handOver/types'

export const isSendableDraft = (draft: ComposerDraft): boolean =>
  hasSendableContent({ ...draft, text: draft.prompt })

/** A chosen expert or skill is worth keeping too. */
export const hasDraftContent = (draft: ComposerDraft): boolean =>
  Boolean(draft.expert || draft.skill) || isSendableDraft(draft)

/** Two unsent messages as one; what was chosen last holds. */
export function joinDrafts(first: ComposerDraft | null, second: ComposerDraft): ComposerDraft {
  if (!first) return second
  return {
    ...second,
    prompt: [first.prompt, second.prompt].filter((text) => text.trim()).join('\n\n'),
    expert: second.expert ?? first.expert,
    skill: second.skill ?? first.skill,
    attachments: [...first.attachments, ...second.attachments],
    inspirationChips: [...first.inspirationChips, ...second.inspirationChips],
    returned: [...(first.returned ?? []), ...(second.returned ?? [])],
  }
}
