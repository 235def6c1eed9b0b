import type { TaskType } from '../../../../shared/taskType'
import { useTaskStore } from '../../../tasks/useTaskStore'
import type { WorkspaceContext } from '../types'

/** Keeps where a task really runs: its attachments have to be there as well. */
export function recordTaskType({ taskId, taskType }: WorkspaceContext, actual: TaskType): void {
  const tasks = useTaskStore()
  const task = tasks.getById(taskId())
  if (task && actual !== taskType())
    tasks.update(task.id, { taskType: actual, updatedAt: task.updatedAt })
}
