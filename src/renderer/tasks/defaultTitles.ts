/** Titles that no user gave, in every language that the program has had. */
const DEFAULT_TASK_TITLES = ['新学习任务', 'New learning task', 'New task']

export const isDefaultTaskTitle = (title: string): boolean =>
  DEFAULT_TASK_TITLES.includes(title.trim())
