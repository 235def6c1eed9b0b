// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { GuestAction, HostAction, SOURCE_GUEST, SOURCE_HOST } from '../../../shared/courseBridge'
import { onBridgeMessage, postToParent } from './courseBridge'
import { getLlmChannel, installLlmChannelConsole } from './llmChannel'

/**
 * The genuine property descriptor is kept, since both tests run against the same window and
 * `afterEach` has to put the real `parent` back after a test has redefined it.
 */
const own = Object.getOwnPropertyDescriptor(window, 'parent')!
const parent = { postMessage: vi.fn() }

beforeEach(() => {
  localStorage.clear()
  Object.defineProperty(window, 'parent', { value: parent, configurable: true })
  for (const method of ['log', 'warn'] as const)
    vi.spyOn(console, method).mockImplementation(() => {})
})
afterEach(() => void Object.defineProperty(window, 'parent', own))

function receive(data: unknown, source: unknown): void {
  // The mocked parent is a plain object and no real window, so `source` is defined on the finished
  // event instead of being passed to the constructor.
  const event = new MessageEvent('message', { data })
  Object.defineProperty(event, 'source', { value: source })
  window.dispatchEvent(event)
}

test('a course page hears its host alone, and answers nobody else', () => {
  const heard = vi.fn()
  const stop = onBridgeMessage(SOURCE_HOST, heard)
  const message = { source: SOURCE_HOST, action: HostAction.RESET_UI, payload: 1, ts: 1 }
  receive(message, parent)
  expect(heard.mock.calls).toEqual([[HostAction.RESET_UI, 1]])
  // Each of these five breaks one rule: the page itself as sender, a frame within that speaks as
  // the host, a guest's source, an action that is no string, and data that is no record.
  receive(message, window)
  receive(message, { parent: window })
  receive({ ...message, source: SOURCE_GUEST }, parent)
  receive({ ...message, action: 7 }, parent)
  receive('text', parent)
  stop()
  receive(message, parent)
  expect(heard).toHaveBeenCalledTimes(1)

  postToParent(GuestAction.COURSE_READY)
  // With `parent` equal to `window` the page counts as unframed, so the second call only warns and
  // the count stays at one.
  Object.defineProperty(window, 'parent', { value: window, configurable: true })
  postToParent(GuestAction.COURSE_READY)
  expect(parent.postMessage).toHaveBeenCalledTimes(1)
})

test('a scene keeps its own channel, and follows the general one without', () => {
  installLlmChannelConsole()
  const { __setLlmChannel__: set } = window as unknown as Record<string, (...args: any[]) => void>
  const channels = () => [getLlmChannel('chat'), getLlmChannel('quiz'), getLlmChannel()]
  expect(channels()).toEqual(Array(3).fill('cloud_agent'))
  set!('spindrel')
  set!('cloud_agent', 'chat')
  // Names are matched by case, so this stores nothing: quiz goes on to the general 'spindrel',
  // while chat keeps its own 'cloud_agent'.
  set!('SPINDREL', 'quiz')
  expect(channels()).toEqual(['cloud_agent', 'spindrel', 'spindrel'])
  set!('clear', 'chat')
  expect(channels()).toEqual(Array(3).fill('spindrel'))
})
