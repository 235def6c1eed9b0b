import type { TaskType } from '../../../shared/taskType'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import { t } from '../../i18n'
import { isDefaultTaskTitle } from '../../tasks/defaultTitles'
import { describeTask } from '../../tasks/describeTask'
import type { TaskRecord } from '../../tasks/taskRecord'
import { useTaskStore } from '../../tasks/useTaskStore'
import { titleOf } from './taskMessage'
import type { TaskMessage } from './taskMessage'

/** Who is asked, and offered again when the task is reopened. */
export const answererOf = (expert: HomeExpertLite | null) => ({
  rawExpertId: expert?.rawExpertId,
  expertName: expert?.name,
  expertAvatar: expert?.avatar,
})

/** Shows a message in the task list: as the title of a task that has none yet, and as its latest words. */
export function recordMessage(taskId: string, message: TaskMessage, taskType: TaskType): void {
  const tasks = useTaskStore()
  const task = tasks.getById(taskId)
  const { title, ...description } = describeTask(titleOf(message), t('chat.page.defaultTaskTitle'))
  const { expert, skill } = message
  const changes: Partial<TaskRecord> = {
    description: description.description,
    status: 'in-progress',
    unread: false,
    awaitingUser: false,
    ...answererOf(expert),
    skillSlug: skill?.slug,
    skillName: skill?.name,
  }
  if (!task)
    tasks.create({ ...description, ...changes, title, id: taskId, sourceId: taskId, taskType })
  else if (!task.title.trim() || isDefaultTaskTitle(task.title))
    tasks.update(taskId, { ...changes, title })
  else tasks.update(taskId, changes)
}
