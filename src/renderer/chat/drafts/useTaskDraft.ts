import { nextTick, onBeforeUnmount, onMounted, watch } from 'vue'
import type { Ref } from 'vue'
import type { ComposerInputHandle } from '../../composer'
import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { workspaces } from '../../conversation/sessions/workspaces'
import { dropMessage } from '../../sending/unsent/keptMessages'
import { useTaskStore } from '../../tasks/useTaskStore'
import { hasDraftContent, isSendableDraft, joinDrafts } from './joinDrafts'

/** Keeps what a task's composer holds while the user is elsewhere, and brings back what was not sent. */
export function useTaskDraft(taskId: string, composer: Readonly<Ref<ComposerInputHandle | null>>) {
  const store = useHomeComposerStore()
  /** Messages that the composer holds once more. */
  let returned: string[] = []

  /** Never in place of what is being typed. */
  function takeDraft(): void {
    const draft = store.getChatInputDraft(taskId)
    if (!draft || !composer.value || isSendableDraft(composer.value.getDraftState())) return
    store.clearChatInputDraft(taskId)
    composer.value.applyDraftState(draft)
    returned = draft.returned ?? []
  }

  onMounted(takeDraft)
  watch(() => store.getChatInputDraft(taskId), takeDraft)

  onBeforeUnmount(() => {
    const typed = { ...composer.value!.getDraftState(), returned }
    const isDeleted = !useTaskStore().getById(taskId) && !workspaces.has(taskId)
    if (isDeleted || !hasDraftContent(typed)) return
    store.saveChatInputDraft(taskId, joinDrafts(store.getChatInputDraft(taskId), typed))
  })

  function takeReturned(): string[] {
    const ids = returned
    returned = []
    void nextTick(takeDraft)
    return ids
  }

  return {
    /** The composer is being sent, and answers what else goes out with that. */
    takeReturned,
    /** Its author has emptied it. */
    dropReturned(): void {
      for (const id of takeReturned()) void dropMessage(taskId, id)
    },
  }
}
