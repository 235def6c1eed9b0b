import { effectScope, watch } from 'vue'
import { useChatSessions } from '../../conversation/sessions/useChatSessions'
import { shownTask } from '../../tasks/shownTask'
import { useTaskStore } from '../../tasks/useTaskStore'
import { useHistoryRestore } from './useHistoryRestore'

async function rejoin(taskId: string): Promise<void> {
  const workspace = useChatSessions().workspaceFor(taskId)
  const scope = effectScope(true)
  await scope.run(() => useHistoryRestore(taskId, workspace).restoreHistory())
  scope.stop()
}

/** Agents go on while the page is loaded anew: their tasks then show how far they are, open or not. */
export function rejoinTasks(): void {
  const tasks = useTaskStore()
  const follow = (left: string[]) =>
    left.filter((taskId) => taskId !== shownTask.value).forEach((taskId) => void rejoin(taskId))
  watch(() => tasks.leftRunning, follow, { immediate: true })
}
