/*
 * Puts a task's time and source into words for the search, with the translation function handed in
 * by the caller.
 */
import type { TaskRecord } from '../../tasks/taskRecord'

type Translate = (key: string) => string

const pad = (value: number) => String(value).padStart(2, '0')

/** Such as 2026-03-05-09-07-02. */
export function formatTaskTime(time: number): string {
  // Read in the time zone of this machine. Months count from 0, so March is 2 + 1 and is padded to
  // "03".
  const date = new Date(time)
  const parts = [
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
  ]
  return [date.getFullYear(), ...parts.map(pad)].join('-')
}

/**
 * Any other sourceType falls back to the label of a plain task.
 */
const SOURCES: Record<string, string | undefined> = {
  expert: 'sidebar.taskSearch.typeExpert',
  distill: 'sidebar.taskSearch.typeDistill',
}

/** The expert who took part, else what kind of task it is. */
export const formatTaskSource = (t: Translate, task: TaskRecord): string =>
  task.expertName ||
  task.turnExpertNames?.[0] ||
  t(SOURCES[task.sourceType] ?? 'sidebar.taskSearch.typeTask')
