import type { TaskType } from '../../shared/taskType'

export type TaskStatus = 'in-progress' | 'completed' | 'failed' | 'pending' | 'cancelled'

/** One conversation, as the task list keeps it. */
export interface TaskRecord {
  id: string
  title: string
  description: string
  status: TaskStatus
  sourceType: string
  sourceId: string
  dueDate?: string | number
  icon?: string
  /** The expert's code, which stays when the page speaks another language; older records have only the name. */
  rawExpertId?: string | number
  expertName?: string
  expertAvatar?: string
  expertTags?: unknown[]
  /** One entry for each turn, empty where the turn had no expert; so for the skills. */
  turnExpertNames?: string[]
  skillSlug?: string
  skillName?: string
  turnSkillSlugs?: string[]
  turnSkillNames?: string[]
  /** Missing in older records, which run in the cloud. */
  taskType?: TaskType
  unread: boolean
  /** The agent waits for the user's answer. */
  awaitingUser: boolean
  updatedAt: number
}

export type NewTask = Partial<Omit<TaskRecord, 'taskType'>> & { title: string; taskType?: string }

const newTaskId = () =>
  `task-${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`

export const createTaskRecord = (task: NewTask, taskType: TaskType): TaskRecord => ({
  ...task,
  id: task.id || newTaskId(),
  description: task.description ?? '',
  status: 'in-progress',
  sourceType: task.sourceType || 'chat',
  sourceId: task.sourceId ?? '',
  taskType,
  unread: false,
  awaitingUser: false,
  updatedAt: Date.now(),
})
