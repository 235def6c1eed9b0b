/*
 * Keeps the current account's tasks in memory and stores the whole list again at each change.
 * Operations first go through load, which rereads the list when the scope differs from the one it
 * was loaded for; changes then pass through commit, which replaces, stores and announces the list.
 * Without window.UserStorage the scope is a constant, so the list lives in memory only.
 */
import { log } from '../text/hostLog'

export interface LegacyTaskRecord {
  id: string
  title: string
  description: string
  status: string
  icon: string
  updatedAt: number
  sourceType?: string
  sourceId?: string
  unread?: boolean
  [field: string]: unknown
}

const KEY = 'tasks'

const newId = () => `task-${Date.now()}-${Math.random().toString(36).slice(2, 6)}`

/** The classic scripts' list of tasks, one for each account. */
export function createTaskStore() {
  let tasks: LegacyTaskRecord[] = []
  /** Of the account from which the list was loaded; none before the first load. */
  let loadedScope: string | undefined

  const scope = () => window.UserStorage?.currentScopeId() ?? '?'
  // Listeners get a copy of the array, so sorting it doesn't disturb the store, but the records in
  // it are shared.
  const announce = () =>
    window.EventBus?.emit(window.Events?.TASKS_CHANGED ?? 'tasks:changed', { tasks: [...tasks] })

  /** Before every operation, so that no list is ever written into another account's data. */
  function load(): void {
    const current = scope()
    if (loadedScope === current) return
    // Must come before the read, so that an old list moved just now is already found by it.
    window.UserStorage?.migrateLegacyKey('qf_tasks', KEY)
    const stored = window.UserStorage?.get(KEY)
    // A missing entry or anything that is not an array starts an empty list.
    tasks = Array.isArray(stored) ? stored : []
    loadedScope = current
  }

  // Storage picks the account at the moment of writing, so the caller must have loaded or set the
  // list for the current scope.
  function commit(changed: LegacyTaskRecord[]): void {
    tasks = changed
    window.UserStorage?.set(KEY, tasks)
    announce()
  }

  const list = () => {
    load()
    return tasks
  }

  return {
    getAll: () => [...list()],
    getById: (id: string) => list().find((task) => task.id === id),
    getBySource: (sourceType: string, sourceId: string) =>
      sourceId
        ? list().find((task) => task.sourceType === sourceType && task.sourceId === sourceId)
        : undefined,

    add(partial: Partial<LegacyTaskRecord> & { title: string }): LegacyTaskRecord {
      // The defaults follow the spread, so they also replace empty values: an empty status becomes
      // 'pending' and a time of 0 becomes now.
      const task: LegacyTaskRecord = {
        ...partial,
        id: partial.id || newId(),
        description: partial.description || '',
        status: partial.status || 'pending',
        icon: partial.icon || 'task_alt',
        updatedAt: partial.updatedAt || Date.now(),
      }
      // New tasks go to the front; list() loads the right account's tasks before the new array is
      // built.
      commit([task, ...list()])
      log(`[TaskStore] 新增任务: ${task.title} (${task.id})`)
      return task
    },

    update(id: string, patch: Partial<LegacyTaskRecord>): LegacyTaskRecord | null {
      const old = list().find((task) => task.id === id)
      if (!old) return null
      // The id stands after the patch, so a patch can't change it. Unlike in add, a given time of
      // 0 is kept.
      const task = { ...old, ...patch, id, updatedAt: patch.updatedAt ?? Date.now() }
      // The list was loaded by the search above, so the old record can be found by identity, and
      // the others keep their place.
      commit(tasks.map((one) => (one === old ? task : one)))
      return task
    },

    remove(id: string): boolean {
      const rest = list().filter((task) => task.id !== id)
      // Equal length means that no task had this id, so nothing is stored or announced.
      if (rest.length === tasks.length) return false
      commit(rest)
      return true
    },

    clearAll(): number {
      const cleared = list().length
      if (cleared === 0) return 0
      commit([])
      log(`[TaskStore] 清空全部任务，共 ${cleared} 条`)
      return cleared
    },

    load,

    reloadForCurrentUser(): void {
      log(`[TaskStore:DIAG] reload.before scope=${scope()} len=${tasks.length}`)
      // Forgetting the scope forces a reread even when the account is the same, for instance after
      // storage was filled from outside this store.
      loadedScope = undefined
      load()
      log(`[TaskStore:DIAG] reload.after scope=${scope()} len=${tasks.length}`)
      announce()
    },

    /** Also repairs a list that holds another account's tasks, so it reads nothing first. */
    resetCurrentUserTasks(): void {
      // Marks the empty list as this account's, so the next operation doesn't load again.
      loadedScope = scope()
      commit([])
      log(`[TaskStore] 已重置 scope=${loadedScope} 下所有任务`)
    },
  }
}

export type TaskStore = ReturnType<typeof createTaskStore>
