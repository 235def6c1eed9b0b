import type { ComposerDraft } from '../../handOver/types'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { titleOf } from '../sending/taskMessage'
import type { TaskMessage } from '../sending/taskMessage'
import { joinDrafts } from './joinDrafts'

export function toDraft(message: TaskMessage): ComposerDraft {
  const { id, replaces = [], expert, skill, attachments, inspirations, taskType } = message
  return {
    prompt: titleOf(message),
    expert,
    skill,
    attachments,
    inspirationChips: inspirations,
    taskType,
    returned: id ? [...replaces, id] : replaces,
  }
}

/** Leaves an unsent message with its task, whose composer takes it in as soon as that is free. */
export function giveBack(taskId: string, message: TaskMessage): void {
  const store = useHomeComposerStore()
  store.saveChatInputDraft(taskId, joinDrafts(store.getChatInputDraft(taskId), toDraft(message)))
}
