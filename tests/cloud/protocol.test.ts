/*
 * Checks how the session client copes with the different ways an agent may reply, fail or stay
 * silent. A scripted agent answers each method with a body, a stream message or both, and can also
 * speak unasked through tell and say. The tests open a client on one fixed place, send a prompt
 * and look at the result, the error or the connection state. Where long silences matter, fake
 * timers stand in for the clock.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createSessionService } from '../../src/main/services/sandbox/cloud/sessionService'
import { AGENT_METHODS } from '../../src/shared/session'
import type { AgentMessage, SessionNotification } from '../../src/shared/session'
import { scriptAgent } from '../support/scriptedAgent'
import type { ScriptedAnswer } from '../support/scriptedAgent'

// Runs after a failed test too, so fake timers never reach the last test, which waits in real
// time.
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const place = {
  link: 'http://agent.test/acp',
  token: 't',
  runtimeId: 'r1',
  sessionId: 's1',
  sandboxId: 'sbx',
  dataEndpoint: '',
}
const models = { _meta: { 'spindrel-ext': { availableModels: [{ id: 'm', name: 'M' }] } } }
const loaded = { sessionId: 's1', models }

/**
 * Builds the scripted answer from the id of the request, because a result on the event stream can
 * be matched to its request only by that id.
 */
type Way = (id: string | number | undefined, result: unknown) => ScriptedAnswer
const ways: Array<[string, Way]> = [
  ['in its reply', (id, result) => ({ body: { jsonrpc: '2.0', id, result } })],
  ['over the event stream', (id, result) => ({ status: 202, stream: { id, result } })],
  ['in both places', (id, result) => ({ body: { id, result }, stream: { id, result } })],
]
test.each(ways)('an agent that answers %s is understood', async (_, answer) => {
  scriptAgent({
    'session/load': (id) => answer(id, loaded),
    'session/prompt': (id) => answer(id, { stopReason: 'max_tokens' }),
  })
  const onModelsHydrated = vi.fn()
  const client = createSessionService({}, { onModelsHydrated })
  await client.restoreSession(place)
  expect(await client.prompt('hello')).toEqual({ stopReason: 'max_tokens' })
  // With the answer in both places the same result arrives twice, yet the models may be reported
  // only once.
  expect(onModelsHydrated).toHaveBeenCalledOnce()
  await client.disconnect()
})

// The reason may stand in data.details, in data itself or be the whole error. The thrown message
// has to contain it in all three cases.
test.each([
  [{ code: -32603, message: 'Internal error', data: { details: 'read-only file system' } }],
  [{ code: -32603, message: 'Internal error', data: 'read-only file system' }],
  ['read-only file system'],
])('the reason in the failure %j is kept', async (error) => {
  scriptAgent({
    'session/prompt': (id) => ({ status: 202, stream: { id, error: error as never } }),
  })
  const client = createSessionService()
  await client.connect(place)
  await expect(client.prompt('hello')).rejects.toThrow('read-only file system')
  await client.disconnect()
})

test('an agent that never answers is given up', async () => {
  vi.useFakeTimers()
  scriptAgent({ 'session/load': () => ({ status: 202 }) })
  const opening = createSessionService().restoreSession(place)
  // The expectation is attached before the clock moves. Otherwise the promise would reject during
  // the advance with nobody handling it.
  const failed = expect(opening).rejects.toMatchObject({ code: 'session_load_timeout' })
  await vi.advanceTimersByTimeAsync(32_000)
  await failed
})

test('a silent agent ends the prompt, unless the user has to answer', async () => {
  vi.useFakeTimers()
  const silenceMs = 300_000
  let prompted: AgentMessage['id']
  const agent = scriptAgent({
    'session/prompt'(id) {
      // Kept so that the test can answer this prompt later, after the question.
      prompted = id
      return { status: 202 }
    },
  })
  const client = createSessionService()
  await client.connect(place)
  const asking = client.prompt('hello')
  // One millisecond before the limit the question arrives. Then 600,000 ms pass, twice the limit,
  // and the prompt must still be open.
  await vi.advanceTimersByTimeAsync(silenceMs - 1)
  agent.tell({ id: 1, method: AGENT_METHODS.question, params: { toolCallId: 'style' } })
  await vi.advanceTimersByTimeAsync(2 * silenceMs)
  expect(await client.answerQuestion('style', { style: 'plain' })).toEqual({ ok: true })
  agent.tell({ id: prompted, result: { stopReason: 'end_turn' } })
  expect(await asking).toEqual({ stopReason: 'end_turn' })

  const silent = client.prompt('hello')
  const given = expect(silent).rejects.toMatchObject({ code: 'idle_timeout' })
  // The second prompt gets no question, so the same 300,000 ms of silence end it and the client
  // starts to reconnect.
  await vi.advanceTimersByTimeAsync(silenceMs)
  await given
  expect(client.getConnectionState()).toBe('reconnecting')
  await client.disconnect()
})

test('an agent that tells all its connections is heard once while a connection is made anew', async () => {
  const heard: SessionNotification[] = []
  const agent = scriptAgent({
    'session/load'(id) {
      // Spoken while the load request is still being answered, at the moment when an old and a new
      // connection could both deliver it.
      agent.say('meanwhile')
      return { body: { id, result: loaded } }
    },
  })
  const client = createSessionService()
  await client.connect({ ...place, sessionId: '', onNotification: (one) => void heard.push(one) })
  // After 20 ms of silence the prompt fails, which is what sets off the reconnection.
  await expect(client.prompt('hello', { idleTimeoutMs: 20 })).rejects.toThrow()
  expect(client.getConnectionState()).toBe('reconnecting')
  await vi.waitFor(() => expect(client.getConnectionState()).toBe('connected'))
  expect(heard).toHaveLength(1)
  await client.disconnect()
})
