// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createUserStorage } from '../classic/storage/userStorage'
import type { NumberedTaskList } from '../../shared/hostServices'
import { restoreTaskLists } from './taskListCopy'
import type { TaskRecord } from './taskRecord'
import { tellWhichWork } from './tasksAtWork'
import { useTaskStore } from './useTaskStore'

/**
 * Has to return a promise, because `remove` chains `.catch` onto the result.
 */
const cleanupTaskWorkspace = vi.fn(async () => {})
/**
 * Fields such as `awaitingUser` stay missing unless given, as they can be in stored lists.
 */
const record = (fields: Partial<TaskRecord>) => ({ title: '', status: 'completed', ...fields })

/**
 * Tells the store nothing: it notices the new account when it next loads or saves and compares
 * scopes.
 */
const signInAs = (user: string) =>
  Object.assign(window, { AuthUtils: { loadUserInfo: () => ({ user_id: user }) } })
/**
 * Reads past the store. Null means that nothing was written for this user, [] that the list was
 * emptied.
 */
const storedFor = (user: string): TaskRecord[] | null =>
  JSON.parse(localStorage.getItem(`qf_u:${user}:tasks_v2`) ?? 'null')

beforeEach(() => {
  localStorage.clear()
  signInAs('ann')
  // Without `chatCache`, each copy to the host throws inside `saveWaiting`, which swallows it, so
  // page storage alone carries most of these tests.
  Object.assign(window, { UserStorage: createUserStorage(), api: { cleanupTaskWorkspace } })
  // With a new pinia the next `useTaskStore()` runs its setup again and loads from storage, as a
  // restarted page does.
  setActivePinia(createPinia())
})

test('an account never sees or overwrites the tasks of another', () => {
  const tasks = useTaskStore()
  const { id } = tasks.create({ title: 'Poster' })
  vi.spyOn(console, 'warn').mockImplementation(() => {})

  signInAs('ben')
  // No sync has happened yet, so the save finds ann's list loaded but ben signed in, and drops the
  // write with a warning.
  tasks.update(id, { title: 'Changed after the switch' })
  expect(storedFor('ben')).toBeNull()
  tasks.syncFromLegacy()
  expect(tasks.tasks).toEqual([])
  tasks.create({ title: 'Logo' })

  signInAs('ann')
  tasks.syncFromLegacy()
  // The late rename reached only memory, so ann's stored title is still the old one.
  expect(tasks.tasks.map((task) => task.title)).toEqual(['Poster'])
})

test('what ran when the page ended is finished at the next start', () => {
  const running = record({ id: 'a', status: 'in-progress', awaitingUser: true, updatedAt: 5 })
  // 'rubbish' is no object and is dropped at loading, which leaves two records.
  window.UserStorage!.set('tasks_v2', [running, record({ id: 'b', status: 'failed' }), 'rubbish'])
  const states = useTaskStore().tasks.map(({ status, awaitingUser }) => [status, awaitingUser])
  expect(states).toEqual([
    ['completed', false],
    ['failed', undefined],
  ])
  // Loading writes the settled list back. It doesn't go through `update`, so the time stays 5.
  expect(storedFor('ann')![0]).toMatchObject({ status: 'completed', updatedAt: 5 })
})

test('what still runs when its user is back is shown so', () => {
  const tasks = useTaskStore()
  const ids = ['ended meanwhile', 'still running'].map((title) => tasks.create({ title }).id)
  // This answer stays in place for the tests that follow, but it matches only this one id.
  tellWhichWork((id) => id === ids[1])
  // Signing out first changes the scope; a sync for ann alone would find her list loaded already
  // and settle nothing.
  for (const user of ['', 'ann']) {
    signInAs(user)
    tasks.syncFromLegacy()
  }
  expect(ids.map((id) => tasks.getById(id)!.status)).toEqual(['completed', 'in-progress'])
})

test('the first account takes over the list from before accounts were kept apart', () => {
  localStorage.setItem('qf_tasks_v2', JSON.stringify([record({ id: 'old' })]))
  const tasks = useTaskStore()
  expect(tasks.getById('old')).toBeDefined()
  // The old entry was deleted once ann had it, so ben finds nothing to take over.
  signInAs('ben')
  tasks.syncFromLegacy()
  expect(tasks.getAll()).toEqual([])
})

test('without page storage for each account one list serves all', () => {
  delete window.UserStorage
  const { id } = useTaskStore().create({ title: 'Poster' })
  setActivePinia(createPinia())
  // The shared list is read back as it was stored, without settling, hence still 'in-progress'.
  expect(useTaskStore().getById(id)).toMatchObject({ title: 'Poster', status: 'in-progress' })
})

test('a change refreshes the time unless it names one, and never moves a task elsewhere', () => {
  vi.useFakeTimers({ now: 1000 })
  const tasks = useTaskStore()
  const { id } = tasks.create({ title: 'Poster', taskType: 'cloud' })
  const timeAfter = (patch: Partial<TaskRecord>) => {
    tasks.update(id, patch)
    return tasks.getById(id)!.updatedAt
  }
  vi.setSystemTime(2000)
  // The clock says 2000, but a time that is named and undefined keeps the 1000 of the creation.
  expect(timeAfter({ title: 'A', updatedAt: undefined })).toBe(1000)
  expect(timeAfter({ title: 'B', taskType: 'local' })).toBe(2000)
  expect(timeAfter({ updatedAt: 7 })).toBe(7)
  expect(tasks.getById(id)!.taskType).toBe('cloud')
  tasks.switchTaskType(id, 'local')
  expect(storedFor('ann')![0]).toMatchObject({ taskType: 'local', title: 'B' })
  vi.useRealTimers()
})

test('a list that page storage had not yet written when the program was killed comes back', async () => {
  const copies: Record<string, NumberedTaskList> = {}
  const chatCache = {
    saveTaskList: async (account: string, list: NumberedTaskList) => void (copies[account] = list),
    // Answers only with lists whose number is above the one that page storage knows.
    loadNewerTaskLists: async (known: Record<string, number>) =>
      Object.fromEntries(
        Object.entries(copies).filter(([one, { number }]) => number > (known[one] ?? 0)),
      ),
  }
  Object.assign(window, { api: { cleanupTaskWorkspace, chatCache } })
  const deleted = useTaskStore().create({ title: 'Deleted' })
  // Holds only 'Deleted', under number 1. Creating 'New' and removing 'Deleted' raise the number
  // to 3, which this snapshot never sees.
  const onDisk = { ...localStorage }
  useTaskStore().create({ title: 'New' })
  useTaskStore().remove(deleted.id)
  // Lists are sent one after another, and a newer one replaces one that still waits, so the host
  // reaches the last state a little later.
  await vi.waitFor(() => expect(copies.ann).toMatchObject({ tasks: [{ title: 'New' }] }))

  /** Page storage as it was at that moment, in a page that starts anew. */
  async function titlesAfterStart(stored: object) {
    // Assigning alone would leave behind keys that were added after the snapshot.
    localStorage.clear()
    Object.assign(localStorage, stored)
    // Must come before the new store, which reads page storage during its setup.
    await restoreTaskLists()
    setActivePinia(createPinia())
    return useTaskStore().tasks.map(({ title }) => title)
  }
  expect(await titlesAfterStart(onDisk)).toEqual(['New'])
  // What the host could not write counts too.
  const latest = { ...localStorage }
  // Number 1 is lower than what page storage holds by now, so this empty list must not win.
  copies.ann = { number: 1, tasks: [] }
  expect(await titlesAfterStart(latest)).toEqual(['New'])
})

test('removing a task lets the host clean up after it', () => {
  const tasks = useTaskStore()
  const { id } = tasks.create({ title: 'Poster' })
  tasks.remove(id)
  expect(storedFor('ann')).toEqual([])
  expect(cleanupTaskWorkspace).toHaveBeenCalledWith(id)
})

test('filters by day, status and words', () => {
  // One of these days had 23 hours there.
  vi.stubEnv('TZ', 'America/New_York')
  // The clocks went forward on March 8. Going back 6 × 24 hours from midnight on March 10 would
  // end at 23:00 on March 3 and wrongly let 'older' in; calendar days end at March 4, 0:00.
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 10) })
  const at = (...time: [number, number, number]) => new Date(2026, 2, ...time).getTime()
  window.UserStorage!.set('tasks_v2', [
    record({ id: 'kept', title: 'Brand Guide', updatedAt: at(4, 0, 0) }),
    record({ id: 'older', title: 'Brand', updatedAt: at(3, 23, 59) }),
    record({ id: 'failed', description: 'brand', status: 'failed', updatedAt: at(10, 9, 0) }),
  ])
  const tasks = useTaskStore()
  const shown = () => tasks.getFiltered().map((task) => task.id)
  tasks.dateFilter = 'last7days'
  expect(shown()).toEqual(['kept', 'failed'])
  // Outer spaces and case don't count, so this still finds 'Brand Guide'. The date filter stays
  // on, and the status below removes 'failed'.
  tasks.searchQuery = '  BRAND '
  tasks.statusFilters = ['completed']
  expect(shown()).toEqual(['kept'])
  vi.useRealTimers()
  vi.unstubAllEnvs()
})
