/*
 * Fills the home composer from the kept draft and from what other pages prepared, mirrors its
 * expert and skill into the shared store, and turns a submission into a new task. What is unsent
 * when the page goes is saved as a draft, unless isSent says that it is on its way. The caller
 * asks canSubmit first, as submit doesn't look at the slots itself.
 */
import { onBeforeUnmount, onMounted, ref, watch } from 'vue'
import type { Ref } from 'vue'
import type { TaskType } from '../../shared/taskType'
import { reportBusiness } from '../reporting/bizTracker'
import type { ComposerInputHandle } from '../composer'
import type { ComposerSubmission } from '../handOver/types'
import { preinstallExpertPluginToUserSandbox } from '../experts/delivery/preinstallExpertPlugin'
import { hasSendableContent } from '../handOver/emptyState'
import { useHomeComposerStore } from '../handOver/useHomeComposerStore'
import { turnSlots } from '../conversation/sessions/turnSlots'
import { t } from '../i18n'
import { defaultPreference } from '../preferences/defaultPreference'
import { showToast } from '../ui/feedback'
import { useNewTask } from './useNewTask'

/**
 * Shows the warning itself when no slot is left, so ask once for each attempt to send.
 */
function canSubmit(): boolean {
  if (turnSlots.remaining() > 0) return true
  showToast(t('chat.slots.limitReached'), 'warning')
  return false
}

/** What the home page's composer begins with, and what becomes of its content. */
export function useHomeComposer(composer: Readonly<Ref<ComposerInputHandle | null>>) {
  const store = useHomeComposerStore()
  const startTask = useNewTask()
  const taskType = ref<TaskType>(defaultPreference.getDefaultTaskType())
  let isSent = false

  /** A message that finds no way to the chat page comes back to its author. */
  async function submit(submission: ComposerSubmission): Promise<void> {
    const draft = composer.value!.getDraftState()
    // Set before the wait, because a successful start leads away and unmounts this page while
    // submit is still pending. Otherwise onBeforeUnmount would keep the sent message as a draft. A
    // failed start sets it back to false.
    isSent = true
    store.clearHomeInputDraft()
    isSent = await startTask(submission, taskType.value)
    if (isSent) return
    // If the page has gone in the meantime, the draft waits in the store for the next visit.
    if (composer.value) composer.value.applyDraftState(draft)
    else store.saveHomeInputDraft(draft)
  }

  function chooseTaskType(chosen: TaskType): void {
    taskType.value = chosen
    reportBusiness({ name: 'task_type_change', task_type: chosen, scene: 'home' })
  }

  function takePendingExpert(): void {
    if (!store.pendingExpert) return
    const { expert, question } = store.pendingExpert
    composer.value!.applyExpert(expert, question)
    // Wakes the watcher below once more, with null, which the check at the top lets pass.
    store.clearPendingExpert()
  }

  /** An expert or a skill that was chosen elsewhere joins what was left here; a prepared text takes its place. */
  onMounted(() => {
    const draft = store.getHomeInputDraft()
    // Only peeks at the prepared text, which is consumed further down. One without a prompt
    // doesn't push the draft aside.
    if (draft && !store.pendingCompose?.prompt) composer.value!.applyDraftState(draft)
    store.clearHomeInputDraft()
    // Comes before the text is read below, since the expert's question may have become that text.
    takePendingExpert()
    const { prompt, systemHint, ...preset } = store.consumeCrossPageComposerState()
    if (systemHint) store.setPendingSystemHint(systemHint)
    // If 'a plan' was left here and only a skill was chosen elsewhere, 'a plan' is applied again,
    // now with the skill.
    const text = prompt || composer.value!.getDraftState().prompt
    if (prompt || preset.skill) composer.value!.applyPresetPrompt(text, preset)
    else composer.value!.focusEditor()
  })
  watch(() => store.pendingExpert, takePendingExpert)
  watch(
    () => composer.value?.expert ?? null,
    (expert) => {
      store.setActiveExpert(expert)
      // Not awaited, and it handles its own failures. Null is passed on too, which sets the
      // preinstall state back to idle.
      void preinstallExpertPluginToUserSandbox(expert)
    },
    { immediate: true },
  )
  watch(() => composer.value?.chosenSkill ?? null, store.setActiveSkill, { immediate: true })

  onBeforeUnmount(() => {
    const draft = composer.value!.getDraftState()
    // A chosen expert alone is worth keeping, a skill alone is not. The draft calls its text
    // prompt, so it is renamed for the check.
    const hasContent = draft.expert || hasSendableContent({ ...draft, text: draft.prompt })
    if (!isSent && hasContent) store.saveHomeInputDraft(draft)
  })

  return { taskType, canSubmit, submit, chooseTaskType }
}
