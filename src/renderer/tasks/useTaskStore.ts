/*
 * Holds the signed-in account's tasks in memory and saves the whole list after each change. Edits
 * go through `change`, which sets the new array before saving, so the page shows them even when
 * storage drops the write. The list is loaded at setup and has to be synced again after a change
 * of account, since saves are refused until then. The filter fields affect only `getFiltered`.
 */
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { TaskType } from '../../shared/taskType'
import { defaultPreference } from '../preferences/defaultPreference'
import { filterTasks } from './filterTasks'
import type { DateFilter } from './filterTasks'
import { createTaskRecord } from './taskRecord'
import type { NewTask, TaskRecord, TaskStatus } from './taskRecord'
import { createTaskStorage } from './taskStorage'
import { resolveNewTaskType, resolveTaskType } from './taskTypes'

/** The signed-in account's tasks, newest created first. */
export const useTaskStore = defineStore('task', () => {
  /** Records are replaced, never changed. */
  const tasks = shallowRef<TaskRecord[]>([])
  const searchQuery = ref('')
  const statusFilters = ref<TaskStatus[]>([])
  const dateFilter = ref<DateFilter | null>(null)
  /** Their agents may be at work still. */
  const leftRunning = shallowRef<string[]>([])
  // Called from within `load`, so `leftRunning` has to exist before the first sync at the end of
  // the setup.
  const storage = createTaskStorage((taskIds) => void (leftRunning.value = taskIds))

  function syncFromLegacy(): void {
    // Undefined means the same account as before, whose list in memory stays.
    tasks.value = storage.load() ?? tasks.value
  }

  function reloadForCurrentUser(): void {
    tasks.value = []
    // Otherwise `load` would take the same account for loaded and return undefined, and the list
    // would stay empty.
    storage.forget()
    syncFromLegacy()
  }

  function change(next: TaskRecord[]): void {
    tasks.value = next
    storage.save(next)
  }

  const replace = (id: string, record: TaskRecord) =>
    change(tasks.value.map((task) => (task.id === id ? record : task)))

  const getAll = () => tasks.value
  const getById = (id: string) => tasks.value.find((task) => task.id === id)

  function create(task: NewTask): TaskRecord {
    // The preference is asked only when the type is missing; an empty one becomes local.
    const taskType = resolveNewTaskType(task.taskType ?? defaultPreference.getDefaultTaskType())
    const record = createTaskRecord(task, taskType)
    change([record, ...tasks.value])
    return record
  }

  /** A patch that names `updatedAt` without a number keeps the task's time, and so its place. */
  function update(id: string, patch: Partial<TaskRecord>): void {
    const task = getById(id)
    if (!task) return
    // Only `switchTaskType` may change where a task runs, so a type in the patch is ignored.
    const { taskType: _fixed, ...changes } = patch
    const time = 'updatedAt' in patch ? (patch.updatedAt ?? task.updatedAt) : Date.now()
    replace(id, { ...task, ...changes, updatedAt: time })
  }

  function switchTaskType(id: string, wanted: string): void {
    const task = getById(id)
    const taskType: TaskType = resolveNewTaskType(wanted)
    // Keeps `updatedAt`, and saves nothing if the type is the same.
    if (task && resolveTaskType(task) !== taskType) replace(id, { ...task, taskType })
  }

  function remove(id: string): void {
    change(tasks.value.filter((task) => task.id !== id))
    // Nobody waits for the host, and if its cleanup fails the task stays removed.
    void window.api?.cleanupTaskWorkspace(id).catch(() => {})
  }

  const clearAll = () => change([])

  const getFiltered = () =>
    filterTasks(tasks.value, {
      statuses: statusFilters.value,
      date: dateFilter.value,
      query: searchQuery.value,
    })

  syncFromLegacy()

  return {
    tasks,
    searchQuery,
    statusFilters,
    dateFilter,
    leftRunning,
    syncFromLegacy,
    reloadForCurrentUser,
    getAll,
    getById,
    create,
    update,
    switchTaskType,
    remove,
    clearAll,
    getFiltered,
  }
})
