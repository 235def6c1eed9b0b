import type { TaskType } from '../../../../shared/taskType'
import { registerTaskType } from '../../../tasks/localTasks'
import { useTaskStore } from '../../../tasks/useTaskStore'
import type { WorkspaceContext } from '../types'

/** Keeps where a task really runs: its attachments have to be there as well. */
export function recordTaskType({ taskId }: WorkspaceContext, actual: TaskType): void {
  registerTaskType(taskId(), actual)
  useTaskStore().switchTaskType(taskId(), actual)
}
