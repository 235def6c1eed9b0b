import { effectScope, watch } from 'vue'
import { useTaskStore } from '../../../tasks/useTaskStore'
import { recordOutcome } from '../taskOutcome'
import type { WorkspaceContext } from '../types'

/** Shows in the task list that the agent waits for an answer, wherever the user is; answers its end. */
export function watchTaskBadge({ taskId, store }: WorkspaceContext): () => void {
  // It outlives the component that happened to open the conversation.
  const scope = effectScope(true)
  scope.run(() =>
    watch(store.hasWaitingAskUser, (isWaiting) => {
      const tasks = useTaskStore()
      if (isWaiting) return recordOutcome(taskId(), 'waiting_user', { keepsTime: true })
      const task = tasks.getById(taskId())
      if (task?.awaitingUser)
        tasks.update(task.id, { awaitingUser: false, updatedAt: task.updatedAt })
    }),
  )
  return () => scope.stop()
}
