// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createEventBus } from '../events/eventBus'
import { useLegacyBridge } from './legacyBridge'

/**
 * The bridge is fetched once for both tests, which works because it looks up the window's globals
 * at each call.
 */
const { auth, events } = useLegacyBridge()

// Each test starts without a bus and with a clock it moves itself. The returned function runs
// afterwards as cleanup.
beforeEach(() => {
  vi.useFakeTimers()
  delete window.EventBus
  return () => vi.useRealTimers()
})

test('whoever listens before the event bus has loaded is bound once it is there', () => {
  const [staying, leaving] = [vi.fn(), vi.fn()]
  events.on('x', staying)
  events.on('x', staying)
  events.on('x', leaving)
  events.off('x', leaving)
  // Polls at 100 and 200 ms find no bus. The next one, at 300 ms, comes within the 50 ms advanced
  // below and binds the handler.
  vi.advanceTimersByTime(250)
  window.EventBus = createEventBus()
  vi.advanceTimersByTime(50)
  events.emit('x', 1)
  expect(staying.mock.calls).toEqual([[1]])
  expect(leaving).not.toHaveBeenCalled()
})

test('a sign-in of the coding agent counts where the classic scripts know of none', () => {
  window.AuthUtils = { isLoggedIn: () => false, getAuthToken: () => '', loadUserInfo: () => null }
  expect(auth.isLoggedIn()).toBe(false)
  // There is no nickname in these settings, so the name shown falls back to the user name, "Ann".
  localStorage.setItem('qf_settings', '{"spindrelUser":{"userId":"u1","userName":"Ann"}}')
  expect(auth.isLoggedIn()).toBe(true)
  expect(auth.loadUserInfo()).toMatchObject({ user_id: 'u1', Nickname: 'Ann' })
})
