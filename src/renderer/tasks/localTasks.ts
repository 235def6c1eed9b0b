// Which tasks run on this machine. Their pages and sessions tell, also of tasks without a record.
import { normalizeTaskType, TASK_TYPE_LOCAL } from '../../shared/taskType'

const localTasks = new Set<string>()

export const isLocalTask = (taskId: string): boolean => localTasks.has(taskId)

export function registerTaskType(taskId: string, taskType: string): void {
  if (normalizeTaskType(taskType) === TASK_TYPE_LOCAL) localTasks.add(taskId)
  else localTasks.delete(taskId)
}
