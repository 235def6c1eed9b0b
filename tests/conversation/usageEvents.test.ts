/*
 * Sends five messages that go differently and reads the business events from a spy on the bridge.
 * Four of them count as turns. The fifth is stopped before it is sent and only shows up as an
 * abort.
 */
import { expect, test, vi } from 'vitest'
import { startConversations } from '../support/conversation'

const { open, workplace } = await startConversations()

test('each message is counted once, by how it went', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const report = vi.spyOn(window.api.sandbox, 'reportBusiness')
  const chat = open()
  await chat.send('/play text:1', { userInput: 'call 13800000001' })
  await chat.send('/play error')

  const stopped = chat.send('/play silence')
  // Waits until the prompt is really out, since a stop before that would not be counted as a turn.
  await vi.waitFor(() => expect(chat.isPromptSent.value).toBe(true))
  await Promise.all([chat.abort(), stopped])

  workplace.faults().set({ promptNotFound: 1 })
  await chat.send('/play text:1').catch(() => {})

  const unsent = open()
  void unsent.send('/play text:1')
  await unsent.abort()

  const events = () => report.mock.calls.map(([event]) => event)
  const turns = () => events().filter(({ name }) => name === 'chat_turn')
  await vi.waitFor(() => expect(turns()).toHaveLength(4))
  expect(turns().map(({ status, stop_reason }) => `${status} ${stop_reason}`)).toEqual([
    'success end_turn',
    'fail error',
    'cancelled cancelled',
    'fail error',
  ])
  // The long number of the given `userInput` is masked: `call 13800000001` is reported as `call
  // ***`.
  expect(turns()[0]).toMatchObject({ user_input: 'call ***', is_first: true, task_type: 'cloud' })
  const aborts = events().filter(({ name }) => name === 'chat_abort')
  expect(aborts.map((event) => event.had_running_turn)).toEqual([true, true])
})
