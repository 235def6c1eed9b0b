import type { Ref } from 'vue'
import { useRouter } from 'vue-router'
import type { ComposerInputHandle, ComposerSubmission } from '../../composer'
import { useHomeComposerStore } from '../../composer/useHomeComposerStore'
import { turnSlots } from '../../conversation/sessions/turnSlots'
import { t } from '../../i18n'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showToast } from '../../ui/feedback'
import { giveBack, toDraft } from '../drafts/giveBack'
import { buildPromptFromDraft } from '../prompt/draftPrompt'
import type { Conversation } from '../useConversation'
import { enqueue } from './messageQueue'
import type { OutgoingMessage } from './outgoingMessage'
import { sendMessage } from './sendMessage'
import { isBusy } from './sendingTasks'

/** Whether and when what the user says reaches the agent. */
export function useSubmissions(
  { taskId, state, newTaskType, refuseWhenReadOnly }: Conversation,
  composer: Readonly<Ref<ComposerInputHandle | null>>,
) {
  const store = useHomeComposerStore()
  const router = useRouter()

  function isSlotFree(): boolean {
    if (turnSlots.canAcquire(taskId)) return true
    showToast(t('chat.slots.limitReached'), 'warning')
    return false
  }

  async function send(message: OutgoingMessage): Promise<void> {
    if (isBusy(taskId)) return enqueue(taskId, message)
    if (!(await sendMessage(taskId, message))) giveBack(taskId, message)
  }

  const chosenNow = () => ({
    expert: store.activeExpert,
    skill: store.activeSkill,
    taskType: newTaskType.value,
  })

  /** A message that finds all slots taken goes back to where it was written. */
  function sendFirstMessage(): boolean {
    const draft = store.pendingDraft
    if (draft?.sessionId !== taskId) return false
    store.clearDraft()
    const { expert, skill, attachments, inspirations } = draft
    store.setActiveExpert(expert)
    if (expert)
      composer.value!.applyExpert({
        id: expert.agent_code,
        name: expert.name,
        avatar: expert.avatar,
      })
    const built = buildPromptFromDraft(draft)
    if (!built) return true
    const message: OutgoingMessage = {
      prompt: built.apiPrompt,
      title: built.displayPrompt,
      attachments,
      inspirations,
      expert,
      skill,
      systemHint: store.consumeSystemHint(),
      taskType: draft.taskType,
    }
    store.clearActiveSkill()
    if (isSlotFree()) void send(message)
    else {
      store.saveHomeInputDraft(toDraft(message))
      useTaskStore().remove(taskId)
      void router.replace({ name: 'home' })
    }
    return true
  }

  return {
    sendFirstMessage,
    /** Whether the composer may let its content go. */
    canSubmit(): boolean {
      if (state.value === 'entering' || state.value === 'replaying' || refuseWhenReadOnly())
        return false
      return isBusy(taskId) || isSlotFree()
    },
    submit({ text: prompt, attachments, inspirations }: ComposerSubmission): void {
      const systemHint = store.consumeSystemHint()
      const message = { prompt, attachments, inspirations, systemHint, ...chosenNow() }
      // It was chosen for this message alone.
      store.clearActiveSkill()
      void send(message)
    },
    /** The composer keeps what it holds. */
    sendSuggestion(text: string): void {
      const prompt = text.trim()
      if (prompt)
        void send({ prompt, attachments: [], inspirations: [], ...chosenNow(), skill: null })
    },
  }
}
