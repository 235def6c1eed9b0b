import { copyTaskList, TASKS_KEY } from './taskListCopy'
import type { TaskRecord } from './taskRecord'
import { isAtWork } from './tasksAtWork'

/** From before accounts were kept apart, and where page storage for each account is missing. */
const GLOBAL_TASKS_KEY = 'qf_tasks_v2'

const recordsOf = (value: unknown): TaskRecord[] =>
  Array.isArray(value)
    ? value.filter((entry) => typeof entry === 'object' && entry && !Array.isArray(entry))
    : []

function readGlobal(): TaskRecord[] {
  try {
    return recordsOf(JSON.parse(localStorage.getItem(GLOBAL_TASKS_KEY) ?? ''))
  } catch {
    return []
  }
}

/** The first account that loads takes the list from before accounts were kept apart. */
function migrateLegacyIfNeeded(storage: NonNullable<Window['UserStorage']>): void {
  try {
    const old = localStorage.getItem(GLOBAL_TASKS_KEY)
    if (old === null || storage.getRaw(TASKS_KEY) !== null) return
    storage.setRaw(TASKS_KEY, old)
    // The old list stays until the account really has it.
    if (storage.getRaw(TASKS_KEY) !== old) return
    localStorage.removeItem(GLOBAL_TASKS_KEY)
    console.info('[TaskStore] 已把旧任务数据迁移到当前账号')
  } catch (error) {
    console.warn('[TaskStore] 迁移旧任务数据失败', error)
  }
}

const isRunning = (task: TaskRecord) => task.status === 'in-progress'

/** One that this page doesn't follow; it does while its user has to sign in again. */
const isLeftRunning = (task: TaskRecord) => isRunning(task) && !isAtWork(task.id)

const settle = (task: TaskRecord): TaskRecord =>
  isLeftRunning(task) ? { ...task, status: 'completed', awaitingUser: false } : task

/**
 * Keeps the list of the signed-in account; a list is never written into another account's storage.
 * Tasks that an earlier page left running count as finished until somebody knows better, and are named.
 */
export function createTaskStorage(onLeftRunning: (taskIds: string[]) => void) {
  let loadedScope: string | undefined
  const scopeOf = (storage: NonNullable<Window['UserStorage']>) => storage.currentScopeId() || '?'

  function write(storage: NonNullable<Window['UserStorage']>, tasks: TaskRecord[]): void {
    storage.set(TASKS_KEY, tasks)
    copyTaskList(scopeOf(storage), tasks)
  }

  return {
    /** Undefined when the list in memory is this account's already. */
    load(): TaskRecord[] | undefined {
      const storage = window.UserStorage
      if (!storage) return readGlobal()
      const scope = scopeOf(storage)
      if (scope === loadedScope) return undefined
      migrateLegacyIfNeeded(storage)
      const stored = recordsOf(storage.get(TASKS_KEY, []))
      loadedScope = scope
      onLeftRunning(stored.filter(isLeftRunning).map(({ id }) => id))
      const tasks = stored.map(settle)
      if (stored.some(isRunning)) write(storage, tasks)
      return tasks
    },
    forget(): void {
      loadedScope = undefined
    },
    save(tasks: TaskRecord[]): void {
      const storage = window.UserStorage
      if (storage && loadedScope !== undefined && loadedScope !== scopeOf(storage))
        return console.warn('[TaskStore] 丢弃写入：账号已切换，等待 reload')
      if (storage) return write(storage, tasks)
      try {
        localStorage.setItem(GLOBAL_TASKS_KEY, JSON.stringify(tasks))
      } catch (error) {
        console.warn('[TaskStore] 持久化任务失败，已回退为内存态。', error)
      }
    },
  }
}
