// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createUserStorage } from '../storage/userStorage'
import { createTaskStore } from './taskStore'

const emit = vi.fn()
const signIn = (userId: string) =>
  Object.assign(window, { AuthUtils: { loadUserInfo: () => ({ user_id: userId }) } })
const titles = (store: ReturnType<typeof createTaskStore>) =>
  store.getAll().map(({ title }) => title)

beforeEach(() => {
  localStorage.clear()
  emit.mockClear()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  // The store looks both objects up on window when it is used, so they are set up afresh before
  // each test.
  Object.assign(window, { UserStorage: createUserStorage(), EventBus: { emit } })
  signIn('7')
})

test('a change of account changes the list, in memory and on disk', () => {
  const store = createTaskStore()
  const mine = store.add({ title: 'mine' })
  signIn('8')
  // The store reloads for account 8 first, so the id from account 7's list is not found.
  expect(store.update(mine.id, { title: 'stolen' })).toBeNull()
  store.add({ title: 'theirs' })
  signIn('7')
  expect(titles(store)).toEqual(['mine'])
  // A new store has nothing in memory, so this list can only come from storage.
  expect(titles(createTaskStore())).toEqual(['mine'])
})

test('only changes are announced, each with the whole list', () => {
  const store = createTaskStore()
  const { id } = store.add({ title: 'one', updatedAt: 5 })
  // The id in the patch must lose to the record's own, while the given time is kept.
  expect(store.update(id, { id: 'other', unread: true, updatedAt: 6 })).toMatchObject({
    id,
    updatedAt: 6,
    status: 'pending',
  })
  expect(emit).toHaveBeenLastCalledWith('tasks:changed', { tasks: store.getAll() })
  expect(emit).toHaveBeenCalledTimes(2)
  expect([
    store.remove('none'),
    store.update('none', {}),
    store.remove(id),
    store.clearAll(),
  ]).toEqual([false, null, true, 0])
  // The add, the update and the one successful removal; misses and clearing an empty list stay
  // silent.
  expect(emit).toHaveBeenCalledTimes(3)
})
