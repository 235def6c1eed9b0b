import type { HomeDraft } from '../../handOver/handOver'
import { buildPromptFromDraft } from '../prompt/draftPrompt'
import type { TaskMessage } from './taskMessage'

/** What the home page handed over, as a message; undefined when there is nothing in it. */
export function toFirstMessage(draft: HomeDraft, systemHint: string): TaskMessage | undefined {
  const built = buildPromptFromDraft(draft)
  if (!built) return undefined
  const { messageId: id, attachments, inspirations, expert, skill, taskType } = draft
  return {
    id,
    prompt: built.apiPrompt,
    title: built.displayPrompt,
    attachments,
    inspirations,
    expert,
    skill,
    systemHint,
    taskType,
  }
}
