// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createUserStorage } from './userStorage'

/**
 * One instance serves all the tests, since the scope is worked out anew at each operation.
 */
const storage = createUserStorage()
/**
 * Replaces the object from which the scope is read, so the next storage call already belongs to
 * the new account.
 */
const signIn = (record: object | null) =>
  Object.assign(window, { AuthUtils: { loadUserInfo: () => record } })
const fill = (entries: Record<string, unknown>) => {
  for (const [key, value] of Object.entries(entries))
    localStorage.setItem(key, JSON.stringify(value))
}
const read = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null')

beforeEach(() => {
  localStorage.clear()
  signIn({ user_id: 7 })
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

test('each account finds its own data again, and only those', () => {
  storage.set('tasks_v2', ['mine'])
  signIn({ user_id: 8 })
  expect(storage.get('tasks_v2', [])).toEqual([])
  storage.set('tasks_v2', ['theirs'])
  // Removes only keys that begin with 'qf_u:8:', so the list of account 7 must survive.
  storage.clearCurrentScope()
  signIn({ user_id: 7 })
  expect(storage.get('tasks_v2')).toEqual(['mine'])
})

// The number 0 is a real account; only a missing, null or empty user_id falls back to the device,
// and userId is not read at all.
test.each([
  [{ user_id: 0 }, '0'],
  [{ userId: 'x' }, 'anon_device'],
  [null, 'anon_device'],
])('%j is the account %s', (record, scope) => {
  localStorage.setItem('qf_random_id', 'device')
  signIn(record)
  expect(storage.currentScopeId()).toBe(scope)
})

test('unreadable text gives the fallback and stays', () => {
  storage.setRaw('tasks_v2', '{broken')
  expect(storage.get('tasks_v2', [])).toEqual([])
  expect(storage.getRaw('tasks_v2')).toBe('{broken')
  // The text 'null' is valid JSON, so the stored null is returned and not the fallback.
  storage.setRaw('tasks_v2', 'null')
  expect(storage.get('tasks_v2', [])).toBeNull()
})

test('the first account takes over what was there before accounts were kept apart', () => {
  // The cases side by side: an empty source, two anonymous sources for one target, a target that
  // is already filled, and task conversations in both key forms.
  fill({
    qf_tasks: [],
    'qf_u:anon_a:tasks': ['a'],
    'qf_u:anon_b:tasks': ['b'],
    qf_conversations: ['old'],
    'qf_u:7:conversations': ['own'],
    qf_chat_task_1: ['hello'],
    'qf_u:anon_a:chat_task_2': ['there'],
  })
  expect(storage.recoverToCurrentScope()).toBe(true)
  // The empty qf_tasks doesn't count as a source, so the list of anon_a gets the place and that of
  // anon_b stays behind.
  expect(storage.get('tasks')).toEqual(['a'])
  expect(storage.get('conversations')).toEqual(['own'])
  expect(storage.get('chat_task_1')).toEqual(['hello'])
  expect(storage.get('chat_task_2')).toEqual(['there'])
  // What found its place taken is still somebody's work.
  expect(read('qf_conversations')).toEqual(['old'])
  expect(read('qf_u:anon_b:tasks')).toEqual(['b'])
  expect(localStorage.getItem('qf_tasks')).toBeNull()

  signIn({ user_id: 8 })
  fill({ qf_tasks: ['late'] })
  // Account 7 left the claim mark, which stops the recovery for account 8 and the single-key
  // migration after it.
  expect(storage.recoverToCurrentScope()).toBe(false)
  storage.migrateLegacyKey('qf_tasks', 'tasks')
  expect(storage.get('tasks')).toBeNull()
  expect(read('qf_tasks')).toEqual(['late'])
})

test('nobody signed in takes over nothing', () => {
  signIn(null)
  fill({ qf_tasks: ['old'] })
  // The scope is anonymous here, so the recovery returns before it touches an entry or sets a
  // mark.
  expect(storage.recoverToCurrentScope()).toBe(false)
  expect(read('qf_tasks')).toEqual(['old'])
})
