/*
 * Routes the messages written on the chat page: the draft handed over from the home page, the
 * composer's submissions and clicked suggestions. They meet in send, which queues a message while
 * the task is busy, and otherwise sends it and gives it back when sending reports false. Slots are
 * only looked at here; sendMessage takes and releases them.
 */
import type { Ref } from 'vue'
import { reportBusiness } from '../../reporting/bizTracker'
import type { ComposerInputHandle } from '../../composer'
import type { ComposerSubmission } from '../../handOver/types'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { turnSlots } from '../../conversation/sessions/turnSlots'
import { releaseWorkspace } from '../../conversation/sessions/workspaces'
import { t } from '../../i18n'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showToast } from '../../ui/feedback'
import { giveBack, toDraft } from '../drafts/giveBack'
import type { Conversation } from '../useConversation'
import { toFirstMessage } from './firstMessage'
import { enqueue } from './messageQueue'
import type { TaskMessage } from './taskMessage'
import { sendMessage } from './sendMessage'
import { isBusy } from './sendingTasks'
import { dropMessage, named } from '../../sending/unsent/keptMessages'

/** Whether and when what the user says reaches the agent. */
export function useSubmissions(
  { taskId, newTaskType, refuseWhenReadOnly }: Conversation,
  composer: Readonly<Ref<ComposerInputHandle | null>>,
) {
  const store = useHomeComposerStore()

  // Only a look ahead that reserves nothing. Another task may take the last slot before
  // sendMessage asks for it, and then the message comes back through giveBack.
  function isSlotFree(): boolean {
    if (turnSlots.canAcquire(taskId)) return true
    showToast(t('chat.slots.limitReached'), 'warning')
    return false
  }

  // Resolves at once for a queued message, but for a sent one only when its turn is over, so
  // callers don't wait for it.
  async function send(message: TaskMessage): Promise<void> {
    if (isBusy(taskId)) return enqueue(taskId, message)
    if (!(await sendMessage(taskId, message))) giveBack(taskId, message)
  }

  /** A message that finds all slots taken goes back to where it was written. */
  function sendFirstMessage(): boolean {
    const draft = store.pendingDraft
    // A draft meant for another session stays in the store, and false tells the caller that there
    // was no first message for this task.
    if (draft?.sessionId !== taskId) return false
    store.clearDraft()
    if (draft.expert) composer.value!.applyExpert(draft.expert)
    // The draft and the system hint are both consumed by now, so calling this again can't send
    // them twice. True is returned even if no message comes out of them.
    const message = toFirstMessage(draft, store.consumeSystemHint())
    if (!message) return true
    if (isSlotFree()) void send(message)
    else {
      // The text is saved for the home page before the task, its kept message and its workspace
      // are given up, so the user's words exist somewhere throughout.
      store.saveHomeInputDraft(toDraft(message))
      useTaskStore().remove(taskId)
      void dropMessage(taskId, named(message).id)
      // Which also leads back there.
      releaseWorkspace(taskId)
    }
    return true
  }

  return {
    sendFirstMessage,
    /** Whether the composer may let its content go. */
    canSubmit(): boolean {
      // A busy task needs no free slot, since its message is queued. The read-only check comes
      // first, so that a refused user sees one toast and not a second one about slots.
      return !refuseWhenReadOnly() && (isBusy(taskId) || isSlotFree())
    },
    submit({ text: prompt, ...chosen }: ComposerSubmission, replaces: string[]): void {
      // Taken out of the store with this submission, so the hint doesn't stay there for a later
      // message.
      const systemHint = store.consumeSystemHint()
      void send({ prompt, ...chosen, systemHint, replaces, taskType: newTaskType.value })
    },
    removeExpert: () => reportBusiness({ name: 'expert_remove', scene: 'chat' }),
    /** The composer keeps what it holds. */
    sendSuggestion(text: string): void {
      // Blank suggestions are ignored. The message takes the expert from the composer, but neither
      // its attachments nor its skill, as these belong to the text still being written.
      const prompt = text.trim()
      if (!prompt) return
      const { expert } = composer.value!
      const taskType = newTaskType.value
      void send({ prompt, attachments: [], inspirations: [], expert, skill: null, taskType })
    },
  }
}
