/*
 * Checks what the reporting functions hand to the host, and that they stay silent on incomplete
 * input. A stubbed window.api collects business and error payloads in the same array, so a test
 * can compare everything that was sent.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { reportBusiness, reportChatText, reportError, startTiming } from './bizTracker'

const sent: unknown[] = []

beforeEach(() => {
  sent.length = 0
  // The push happens in the same turn as the report, so the tests can look at the array without
  // waiting.
  const send = async (payload: unknown) => void sent.push(payload)
  vi.stubGlobal('window', { api: { sandbox: { reportBusiness: send, reportError: send } } })
})

afterEach(() => void vi.unstubAllGlobals())

it('names a chat text after its speaker and leaves the text to the host', () => {
  reportChatText({ role: 'assistant', text: ' at /home/ann/x ', turn_id: 't1' })
  expect(sent).toEqual([{ name: 'chat_assistant_text', text: ' at /home/ann/x ', turn_id: 't1' }])
})

it('sends nothing that lacks its essentials', () => {
  reportBusiness({ name: '' })
  reportChatText({ role: 'user', text: '  ' })
  reportChatText({ role: 'system', text: 'hello' })
  reportError({ category: 'window_error', message: '' })
  expect(sent).toEqual([])
})

it('lets the fields given at the end of a timing win', () => {
  // The given 5 replaces the measured duration.
  startTiming().end('page_view', { duration_ms: 5, page: 'home' })
  expect(sent).toEqual([{ name: 'page_view', duration_ms: 5, page: 'home' }])
})

it('never fails its caller', async () => {
  const unhandled = vi.fn()
  process.once('unhandledRejection', unhandled)
  vi.stubGlobal('window', {})
  reportBusiness({ name: 'page_view' })
  reportError({ category: 'window_error', message: 'boom' })
  // Node announces an unhandled rejection only after the pending microtasks, so the listener stays
  // on for a few milliseconds before it is checked.
  await new Promise((resolve) => setTimeout(resolve, 5))
  process.off('unhandledRejection', unhandled)
  expect(unhandled).not.toHaveBeenCalled()
})
