import { computed, ref } from 'vue'
import type { TaskType } from '../../shared/taskType'
import { useChatSessions } from '../conversation/sessions/useChatSessions'
import { t } from '../i18n'
import { defaultPreference } from '../preferences/defaultPreference'
import { resolveTaskType } from '../tasks/taskTypes'
import { useTaskStore } from '../tasks/useTaskStore'
import { showToast } from '../ui/feedback'
import { unsentOf } from './sending/unsentOfTask'
import { useHistoryRestore } from './history/useHistoryRestore'

/** Why a conversation can only be read. */
const READ_ONLY_TIPS: Record<string, string | undefined> = {
  offline: 'chat.page.offlineCacheTip',
  lost: 'chat.page.sessionLostTip',
}

/** The conversation of a task on screen: what every part of the page goes by. */
export function useConversation(taskId: string) {
  const workspace = useChatSessions().workspaceFor(taskId)
  const history = useHistoryRestore(taskId, workspace)
  const tasks = useTaskStore()
  const task = computed(() => tasks.getById(taskId))
  /** Where the task runs as long as it has no record. */
  const newTaskType = ref<TaskType>(defaultPreference.getDefaultTaskType())

  return {
    taskId,
    workspace,
    /** Also what its agent doesn't have yet. */
    turns: computed(() => unsentOf(taskId, workspace).among(workspace.shownTurns.value)),
    ...history,
    task,
    newTaskType,
    taskType: computed(() => (task.value ? resolveTaskType(task.value) : newTaskType.value)),
    isReplaying: computed(() => history.state.value === 'replaying'),
    /** The turn that runs has not reached the agent yet. */
    isConnecting: computed(() => workspace.isPrompting.value && !workspace.isPromptSent.value),
    /** True when nothing can be said; the user is told why. */
    refuseWhenReadOnly(): boolean {
      const tip = READ_ONLY_TIPS[history.state.value]
      if (tip) showToast(t(tip), 'warning')
      return tip !== undefined
    },
  }
}

export type Conversation = ReturnType<typeof useConversation>
