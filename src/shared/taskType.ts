export const TASK_TYPE_LOCAL = 'local'
export const TASK_TYPE_CLOUD = 'cloud'

/** Where a task runs; fixed when the task is created. */
export type TaskType = typeof TASK_TYPE_LOCAL | typeof TASK_TYPE_CLOUD

export const normalizeTaskType = (value: unknown): TaskType =>
  value === TASK_TYPE_LOCAL ? TASK_TYPE_LOCAL : TASK_TYPE_CLOUD
