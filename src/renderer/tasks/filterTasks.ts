import type { TaskRecord, TaskStatus } from './taskRecord'

const DAYS_BACK = { today: 0, last7days: 6, last30days: 29 }

export type DateFilter = keyof typeof DAYS_BACK

export interface TaskFilters {
  statuses: TaskStatus[]
  date?: DateFilter | null
  query: string
}

function cutoff(date?: DateFilter | null): number {
  if (!date) return -Infinity
  const today = new Date()
  // By the calendar: not every day has 24 hours.
  return new Date(
    today.getFullYear(),
    today.getMonth(),
    today.getDate() - DAYS_BACK[date],
  ).getTime()
}

/** A part of the title or of the description, whatever the letter case; nothing matches everything. */
export function matchesQuery(task: TaskRecord, query: string): boolean {
  const wanted = query.trim().toLowerCase()
  return [task.title, task.description].some((text) => (text ?? '').toLowerCase().includes(wanted))
}

export function filterTasks(tasks: TaskRecord[], { statuses, date, query }: TaskFilters) {
  const since = cutoff(date)
  return tasks.filter(
    (task) =>
      (statuses.length === 0 || statuses.includes(task.status)) &&
      (task.updatedAt || 0) >= since &&
      matchesQuery(task, query),
  )
}
