import { shownTask } from '../../tasks/shownTask'
import type { TaskRecord } from '../../tasks/taskRecord'
import { useTaskStore } from '../../tasks/useTaskStore'
import type { ChatTurn } from '../chatTurn'
import type { TurnOutcome } from './types'

const RECORDS: Record<TurnOutcome, Pick<TaskRecord, 'status' | 'awaitingUser'>> = {
  end_turn: { status: 'completed', awaitingUser: false },
  cancelled: { status: 'completed', awaitingUser: false },
  error: { status: 'failed', awaitingUser: false },
  waiting_user: { status: 'in-progress', awaitingUser: true },
}

export interface OutcomeOptions {
  /** It ended long ago, and is only told again. */
  isPast?: boolean
  /** Leaves the task at its place in the list. */
  keepsTime?: boolean
}

export const outcomeOf = (turn?: ChatTurn): TurnOutcome =>
  turn?.status === 'error' || turn?.status === 'waiting_user' ? turn.status : 'end_turn'

/** Tells the task list how a turn ended. */
export function recordOutcome(
  taskId: string,
  outcome: TurnOutcome,
  { isPast = false, keepsTime = isPast }: OutcomeOptions = {},
): void {
  const tasks = useTaskStore()
  const task = tasks.getById(taskId)
  if (!task) return
  const { status, awaitingUser } = RECORDS[outcome]
  // A replay ends all turns of a conversation in one go, and every change stores the whole list.
  if (isPast && task.status === status && task.awaitingUser === awaitingUser) return
  const isNews = !isPast && outcome !== 'cancelled' && shownTask.value !== taskId
  tasks.update(taskId, {
    status,
    awaitingUser,
    ...(isNews && { unread: true }),
    ...(keepsTime && { updatedAt: task.updatedAt }),
  })
}
