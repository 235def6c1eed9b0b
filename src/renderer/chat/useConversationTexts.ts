/*
 * Derives the page's title and waiting texts from the state of the task, its workspace and its
 * history. Each is computed, so it follows that state without being told.
 */
import { computed } from 'vue'
import { t } from '../i18n'
import { conversationTitle } from './conversationTitle'
import { isSending } from './sending/sendingTasks'
import type { Conversation } from './useConversation'

/** What the page calls a task, and what it is waiting for. */
export function useConversationTexts({ taskId, workspace, state, task, taskType }: Conversation) {
  const { turns, isInitializing } = workspace
  const isLocal = () => taskType.value === 'local'

  /** The text's key; undefined when nothing is being waited for. */
  function loadingKey(): string | undefined {
    // The order decides which text wins when several conditions hold: a local runtime that is
    // starting hides "sending", and "sending" hides the texts about restoring or entering.
    if (isLocal() && isInitializing.value) return 'localRuntimeInit'
    if (isSending(taskId)) return 'sending'
    if (!isInitializing.value && state.value !== 'entering') return undefined
    if (!task.value) return 'initEnvironment'
    // Reached without initialization only in the "entering" state, and only for a task that has a
    // record.
    return isInitializing.value ? 'restoring' : 'entering'
  }

  return {
    title: computed(
      () => conversationTitle(task.value?.title, turns) || t('chat.page.defaultTaskTitle'),
    ),
    loadingText: computed(() => {
      // An empty string, not undefined, stands for nothing to wait for.
      const key = loadingKey()
      return key ? t(`chat.page.${key}`) : ''
    }),
    connectingText: computed(() =>
      t(isLocal() ? 'chat.page.localRuntimeInitShort' : 'chat.message.connecting'),
    ),
  }
}
