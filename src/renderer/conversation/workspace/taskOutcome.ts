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

const SAME_END_MS = 1_000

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
  const isNews = !isPast && outcome !== 'cancelled' && shownTask.value !== taskId
  const isKnown = task.status === status && task.awaitingUser === awaitingUser
  const isTimely = keepsTime || Date.now() - task.updatedAt < SAME_END_MS
  // An end may be told twice, and a replay ends all turns at once; every change stores the whole list.
  if (isKnown && isTimely && (!isNews || task.unread)) return
  tasks.update(taskId, {
    status,
    awaitingUser,
    ...(isNews && { unread: true }),
    ...(keepsTime && { updatedAt: task.updatedAt }),
  })
}
