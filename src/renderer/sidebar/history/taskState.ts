/*
 * Turns a task's status into what its row shows by way of a fixed table, unless an open task waits
 * for the user.
 */
import type { TaskRecord } from '../../tasks/taskRecord'

export interface TaskState {
  /** The symbol before the title, and whose colour it has. */
  icon?: string
  tone?: 'waiting' | 'failed' | 'cancelled'
  /** What stands behind the title. */
  end: 'awaiting' | 'running' | 'time'
}

/**
 * Also the answer for a status that the table lacks, such as 'paused'.
 */
const UNKNOWN: TaskState = { icon: 'contact_support', tone: 'waiting', end: 'time' }

const BY_STATUS: Record<string, TaskState | undefined> = {
  'in-progress': { end: 'running' },
  completed: { end: 'time' },
  pending: UNKNOWN,
  failed: { icon: 'warning', tone: 'failed', end: 'time' },
  cancelled: { icon: 'deployed_code', tone: 'cancelled', end: 'time' },
}

export function stateOf({ status, awaitingUser }: TaskRecord): TaskState {
  // A mark left on a finished task is ignored: 'completed' with awaitingUser still shows its time.
  const isOpen = status === 'in-progress' || status === 'pending'
  return awaitingUser && isOpen ? { end: 'awaiting' } : (BY_STATUS[status] ?? UNKNOWN)
}
