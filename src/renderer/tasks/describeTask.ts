import { cutText } from '../../shared/text/cutText'
import type { NewTask } from './taskRecord'

/** How the task list shows a task that begins with this text. */
export const describeTask = (text: string, defaultTitle: string): NewTask => ({
  title: cutText(text, 30) || defaultTitle,
  description: cutText(text, 120),
  sourceType: 'chat',
  sourceId: 'home',
  icon: 'task_alt',
})
