// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { createUserStorage } from '../../classic/storage/userStorage'
import {
  clearPersistedChatError,
  loadPersistedChatError,
  persistChatError,
} from './chatErrorSnapshot'

/**
 * Calling this again switches accounts, since the storage is created anew along with the user.
 */
const signInAs = (user: string) =>
  Object.assign(window, {
    AuthUtils: { loadUserInfo: () => ({ user_id: user }) },
    UserStorage: createUserStorage(),
  })

beforeEach(() => {
  localStorage.clear()
  signInAs('ann')
})

/**
 * The text is 1,000 characters over USER_TEXT_MAX, so what is loaded must be cut.
 */
const snapshot = { message: 'busy', userText: 'x'.repeat(5_000), createdAt: 1 }

test("a task's last error is kept for its account, until it is cleared", () => {
  persistChatError('t1', snapshot)
  // A snapshot without a message is ignored, so it must not replace the one before.
  persistChatError('t1', { ...snapshot, message: '' })
  expect(loadPersistedChatError('t1')).toEqual({ ...snapshot, userText: 'x'.repeat(4_000) })
  signInAs('ben')
  // Nothing went to the global key while UserStorage existed, so the fallback finds nothing for
  // another account either.
  expect(loadPersistedChatError('t1')).toBeUndefined()
  signInAs('ann')
  clearPersistedChatError('t1')
  expect(loadPersistedChatError('t1')).toBeUndefined()
})

test('one from before the storage for each account had loaded is found, and cleared too', () => {
  // Without UserStorage the snapshot lands under the global key, which loading tries second and
  // clearing has to remove as well.
  delete window.UserStorage
  persistChatError('t1', snapshot)
  signInAs('ann')
  expect(loadPersistedChatError('t1')?.message).toBe('busy')
  clearPersistedChatError('t1')
  expect(loadPersistedChatError('t1')).toBeUndefined()
})
