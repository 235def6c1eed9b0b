import type { NewTask } from './taskRecord'

/** Never ends within a character that takes two code units. */
const cut = (text: string, length: number) => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')

/** How the task list shows a task that begins with this text. */
export const describeTask = (text: string, defaultTitle: string): NewTask => ({
  title: cut(text, 30) || defaultTitle,
  description: cut(text, 120),
  sourceType: 'chat',
  sourceId: 'home',
  icon: 'task_alt',
})
