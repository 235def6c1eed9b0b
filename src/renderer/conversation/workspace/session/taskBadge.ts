import { computed, effectScope, watch } from 'vue'
import type { TaskRecord } from '../../../tasks/taskRecord'
import { useTaskStore } from '../../../tasks/useTaskStore'
import { recordOutcome } from '../taskOutcome'
import type { WorkspaceContext } from '../types'

/**
 * Shows in the task list that the agent works or waits for an answer, wherever the user is, and whoever
 * asked it. Answers its end.
 */
export function watchTaskBadge({
  taskId,
  store,
  isPrompting,
  standIns,
}: WorkspaceContext): () => void {
  const tasks = useTaskStore()
  const change = (task: TaskRecord, changes: Partial<TaskRecord>) =>
    tasks.update(task.id, { ...changes, updatedAt: task.updatedAt })

  // It outlives the component that happened to open the conversation.
  const scope = effectScope(true)
  scope.run(() => {
    watch(isPrompting, (isWorking) => {
      const task = tasks.getById(taskId())
      if (isWorking && task && task.status !== 'in-progress')
        change(task, { status: 'in-progress' })
    })
    // Half of a past may end with a question that was answered long ago.
    const isAsked = computed<boolean>((before = false) =>
      standIns.value ? before : store.hasWaitingAskUser.value || store.hasWaitingApproval.value,
    )
    watch(isAsked, (isWaiting) => {
      if (isWaiting) return recordOutcome(taskId(), 'waiting_user', { keepsTime: true })
      const task = tasks.getById(taskId())
      if (task?.awaitingUser) change(task, { awaitingUser: false })
    })
  })
  return () => scope.stop()
}
