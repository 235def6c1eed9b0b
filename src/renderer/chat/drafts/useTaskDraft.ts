import { nextTick, onBeforeUnmount, onMounted, watch } from 'vue'
import type { Ref } from 'vue'
import type { ComposerInputHandle } from '../../composer'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { workspaces } from '../../conversation/sessions/workspaces'
import { useTaskStore } from '../../tasks/useTaskStore'
import { hasDraftContent, isSendableDraft, joinDrafts } from './joinDrafts'

/** Keeps what a task's composer holds while the user is elsewhere, and brings back what was not sent. */
export function useTaskDraft(taskId: string, composer: Readonly<Ref<ComposerInputHandle | null>>) {
  const store = useHomeComposerStore()

  /** Never in place of what is being typed. */
  function takeDraft(): void {
    const draft = store.getChatInputDraft(taskId)
    if (!draft || !composer.value || isSendableDraft(composer.value.getDraftState())) return
    store.clearChatInputDraft(taskId)
    composer.value.applyDraftState(draft)
  }

  onMounted(takeDraft)
  watch(() => store.getChatInputDraft(taskId), takeDraft)

  onBeforeUnmount(() => {
    const typed = composer.value!.getDraftState()
    const isDeleted = !useTaskStore().getById(taskId) && !workspaces.has(taskId)
    if (isDeleted || !hasDraftContent(typed)) return
    store.saveChatInputDraft(taskId, joinDrafts(store.getChatInputDraft(taskId), typed))
  })

  return {
    /** Once the composer has emptied itself. */
    afterSubmit: () => nextTick(takeDraft),
  }
}
