import type { TaskType } from '../../../../shared/taskType'
import { useTaskStore } from '../../../tasks/useTaskStore'
import type { WorkspaceContext } from '../types'

/** Keeps where a task really runs: its attachments have to be there as well. */
export const recordTaskType = ({ taskId }: WorkspaceContext, actual: TaskType): void =>
  useTaskStore().switchTaskType(taskId(), actual)
