import type { TaskRecord } from '../../tasks/taskRecord'

const FINISHED = new Set(['completed', 'failed', 'cancelled'])

const timeOf = ({ updatedAt }: TaskRecord) =>
  Number.isFinite(updatedAt) && updatedAt > 0 ? updatedAt : 0

/** Unfinished ones first, then the latest; those without a time keep the store's order at the end. */
export function orderTasks(tasks: TaskRecord[]): TaskRecord[] {
  const rank = (task: TaskRecord) => (timeOf(task) === 0 ? 2 : FINISHED.has(task.status) ? 1 : 0)
  return tasks.toSorted((one, other) => rank(one) - rank(other) || timeOf(other) - timeOf(one))
}
