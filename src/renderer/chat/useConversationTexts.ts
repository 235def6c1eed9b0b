import { computed } from 'vue'
import type { Ref } from 'vue'
import type { ChatWorkspace } from '../conversation/workspace/useChatWorkspace'
import { t } from '../i18n'
import { useTaskStore } from '../tasks/useTaskStore'
import type { TaskType } from '../../shared/taskType'
import { conversationTitle } from './conversationTitle'
import { isSending } from './sending/sendingTasks'

interface Options {
  workspace: ChatWorkspace
  taskType: Readonly<Ref<TaskType>>
  isEntering: Readonly<Ref<boolean>>
}

/** What the page calls a task, and what it is waiting for. */
export function useConversationTexts(taskId: string, options: Options) {
  const { workspace, taskType, isEntering } = options
  const { turns, isInitializing } = workspace
  const tasks = useTaskStore()
  const isLocal = () => taskType.value === 'local'

  /** The text's key; undefined when nothing is being waited for. */
  function loadingKey(): string | undefined {
    if (isLocal() && isInitializing.value) return 'localRuntimeInit'
    if (isSending(taskId)) return 'sending'
    if (!isInitializing.value && !isEntering.value) return undefined
    if (!tasks.getById(taskId)) return 'initEnvironment'
    return isInitializing.value ? 'restoring' : 'entering'
  }

  return {
    title: computed(
      () =>
        conversationTitle(tasks.getById(taskId)?.title, turns) || t('chat.page.defaultTaskTitle'),
    ),
    loadingText: computed(() => {
      const key = loadingKey()
      return key ? t(`chat.page.${key}`) : ''
    }),
    connectingText: computed(() =>
      t(isLocal() ? 'chat.page.localRuntimeInitShort' : 'chat.message.connecting'),
    ),
  }
}
