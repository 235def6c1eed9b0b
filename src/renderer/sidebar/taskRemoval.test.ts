// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import {
  loadPersistedChatError,
  persistChatError,
} from '../conversation/diagnostics/chatErrorSnapshot'
import { useTaskStore } from '../tasks/useTaskStore'
import { confirmDeleteTask } from './history/confirmDeleteTask'
import { handleClearSandbox } from './userMenu/clearSandbox'

/**
 * The noted host calls in order, such as 'session a'. The array is shared by both tests, so it is
 * emptied in place before each.
 */
const done: string[] = []
const note = (what: string) => async (taskId?: string) => void done.push(`${what} ${taskId}`)

beforeEach(() => {
  done.length = 0
  // A new store for each test, or the tasks of the first would turn up in the second.
  setActivePinia(createPinia())
  // The empty answer has neither flag set, so clearing ends with the "not needed" message. This
  // call isn't noted in the list.
  const sandbox = { removeSession: note('session'), clearSandboxCache: async () => ({}) }
  const chatCache = { clearTaskCache: note('cache') }
  const api = { sandbox, chatCache, cleanupTaskWorkspace: note('workspace') }
  Object.assign(window, { api, showConfirmDialog: async () => true })
})

/** A task of the list whose last turn had failed. */
function failedTask(id: string) {
  useTaskStore().create({ id, title: '' })
  persistChatError(id, { message: 'busy', userText: '', createdAt: 0 })
}

test('a deleted task leaves nothing of its conversation behind', async () => {
  failedTask('a')
  expect(await confirmDeleteTask('a')).toBe(true)
  // The order counts here: workspace, then session, then cache.
  expect(done).toEqual(['workspace a', 'session a', 'cache a'])
  expect(loadPersistedChatError('a')).toBeUndefined()
})

test('a cleared sandbox takes the conversations of all tasks with it', async () => {
  failedTask('a')
  failedTask('b')
  await handleClearSandbox(() => {})
  // Sorted, so either task may go first. No session or workspace is removed task by task on this
  // way.
  expect(done.sort()).toEqual(['cache a', 'cache b'])
  expect([loadPersistedChatError('a'), useTaskStore().getAll()]).toEqual([undefined, []])
})
