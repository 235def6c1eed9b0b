/*
 * Puts the session client through overtaken connects, cut streams, lost replies and late cancels,
 * against a service that runs for the test and fails on demand. A test takes a conversation from
 * user, connects a client to it and compares the noted states and notifications with what should
 * have come through. Many calls are left unawaited on purpose, so that the next line acts while
 * they are under way, and their order is what is tested. All tests share the service, so its
 * faults are reset before each one, and the clients are disconnected after it.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createAgentUser } from '../../services/testing/agentClient'
import type { Conversation } from '../../services/testing/agentClient'
import { startWorkplace } from '../../services/testing/workplace'
import { createSessionService } from '../../src/main/services/sandbox/cloud/sessionService'
import { placeOf } from '../../src/main/services/sandbox/orchestrator/sessionPlace'
import { NETWORK_ERROR_MESSAGE } from '../../src/shared/errors'
import type { SessionNotification } from '../../src/shared/session'

const workplace = await startWorkplace()
let user: Awaited<ReturnType<typeof createAgentUser>>
beforeAll(async () => void (user = await createAgentUser(workplace)))
beforeEach(() => workplace.faults().reset())

const clients: Array<ReturnType<typeof createSessionService>> = []
// Taking the clients out of the list as they are disconnected leaves it empty for the next test.
afterEach(() => Promise.all(clients.splice(0).map((client) => client.disconnect())))

/** A client that notes its states and what the agent says. */
function createClient() {
  const states: string[] = []
  const heard: SessionNotification[] = []
  const client = createSessionService({ onConnectionStateChange: (state) => states.push(state) })
  clients.push(client)
  const infoOf = (conversation: Conversation) => ({
    ...placeOf(conversation),
    onNotification: (notification: SessionNotification) => void heard.push(notification),
  })
  // The ids of the questions heard so far, oldest first, as answerQuestion and cancelQuestion take
  // them.
  const questions = () =>
    heard.flatMap(({ update }) =>
      update.sessionUpdate === '_spindrel-ext/question' ? [String(update.toolCallId)] : [],
    )
  return { client, states, heard, infoOf, questions }
}

async function connected() {
  const made = createClient()
  const conversation = await user.converse()
  await made.client.connect(made.infoOf(conversation))
  return { ...made, conversation }
}

test('of two sessions opened at once the later one is held, and the earlier caller learns of it', async () => {
  const { client, infoOf } = createClient()
  const [first, second] = [await user.converse(), await user.converse()]
  const requests = vi.spyOn(globalThis, 'fetch')
  // The handler is attached at once, because the rejection comes while later lines are still
  // running.
  const overtaken = client.connect(infoOf(first)).catch((error: Error) => error.name)
  // Two calls for the same session share one attempt, so only one stream for it is found below.
  const shared = [client.connect(infoOf(second)), client.connect(infoOf(second))]
  expect(await overtaken).toBe('SessionSupersededError')
  await Promise.all(shared)
  expect(client.getSessionId()).toBe(second.session_id)
  expect(client.getConnectionState()).toBe('connected')
  // Requests without a method are the streams, as fetch then uses GET.
  const streams = requests.mock.calls.filter(([, init]) => !init?.method)
  // The stream of the first session was opened and then aborted, so it does not stay behind
  // unheard.
  expect(streams.map(([link, init]) => [link, init?.signal?.aborted])).toEqual([
    [first.link, true],
    [second.link, false],
  ])
  requests.mockRestore()
})

test('an attempt that was overtaken does not take the session from the one after it', async () => {
  const { client, infoOf } = createClient()
  const place = infoOf(await user.converse())
  // With a delay of 100 ms and a wait of 50, the first attempt is halfway when the second starts.
  // The reset lets the second go without delay and overtake it.
  workplace.faults().set({ delayMs: 100 })
  const overtaken = client.restoreSession(place, { skipHistoryReplay: true }).catch(() => {})
  // Its request for a stream is on the way.
  await wait(50)
  workplace.faults().reset()
  await Promise.all([overtaken, client.restoreSession(place)])
  // An answered prompt proves that the late end of the first attempt did not close the session of
  // the second.
  expect(await client.prompt('/play text:1')).toEqual({ stopReason: 'end_turn' })
})

test('a disconnect during a connect ends it quietly', async () => {
  const { client, infoOf, states } = createClient()
  const place = infoOf(await user.converse())
  const connecting = client.connect(place)
  await client.disconnect()
  // The connect resolves and does not reject, and no error state is noted either.
  await connecting
  expect(states).toEqual(['connecting', 'disconnected'])
  await expect(client.prompt('hello')).rejects.toThrow('session not connected')
  // The same again with a new connect right after, which must not be ended by what is left of the
  // one that was broken off.
  void client.connect(place).catch(() => {})
  await client.disconnect()
  await client.connect(place)
  expect(client.getConnectionState()).toBe('connected')
})

test('a lost connection comes back by itself, with the question that was asked meanwhile', async () => {
  const { client, states, heard, questions } = await connected()
  workplace.faults().set({ cutStreamAfter: 1 })
  // The prompt fails with the connection, but its turn goes on at the agent, which asks its
  // question while nobody listens.
  await expect(client.prompt('/play question')).rejects.toThrow('connection closed')
  const before = heard.length
  await vi.waitFor(() => expect(client.getConnectionState()).toBe('connected'))
  expect(states).toEqual(['connecting', 'connected', 'reconnecting', 'connected'])
  // The conversation is still on the screen, so nothing of it is told again.
  const kinds = heard.slice(before).map(({ update }) => update.sessionUpdate)
  expect(kinds).toEqual(['_spindrel-ext/question'])
  expect(await client.answerQuestion(questions()[0]!, { style: 'plain' })).toEqual({ ok: true })
  // The promise of the prompt is long rejected, so the end of the turn can be seen only in the
  // notifications.
  await vi.waitFor(() =>
    expect(heard.at(-1)?.update.sessionUpdate).toBe('__spindrel_session_end_turn'),
  )
})

test('a page of the network in place of the reply fails a prompt at once, and the next one is answered', async () => {
  const { client } = await connected()
  // The status is 200, so the client cannot go by it and has to notice that the content is no
  // reply of the agent.
  workplace.faults().set({ status: { path: '/agents', status: 200, times: 1 } })
  await expect(client.prompt('/play text:1')).rejects.toThrow(NETWORK_ERROR_MESSAGE)
  expect(await client.prompt('/play text:1')).toEqual({ stopReason: 'end_turn' })
})

test('a prompt waits for a lost connection, and can be stopped meanwhile', async () => {
  const { client } = await connected()
  const silent = client.prompt('/play silence', { idleTimeoutMs: 50 })
  // Silence beyond the limit also makes the client give up the connection, so the next prompt
  // finds it lost and has to wait.
  await expect(silent).rejects.toMatchObject({ code: 'idle_timeout' })
  const stopped = client.prompt('/play text:1')
  const cancelled = client.cancel()
  // The waiting prompt ends while the client is still reconnecting, so stopping it needs no
  // connection.
  expect(await stopped).toEqual({ stopReason: 'cancelled' })
  expect(client.getConnectionState()).toBe('reconnecting')
  await cancelled
  expect(await client.prompt('/play text:1')).toEqual({ stopReason: 'end_turn' })
  expect(client.getConnectionState()).toBe('connected')
})

test('a connection that died without closing comes back, and tells nothing twice', async () => {
  // The stream stalls without being closed, so the client can tell only by the missing signs of
  // life, due every 50 ms here. Both faults are set before the client connects.
  workplace.faults().set({ aliveEveryMs: 50, stallStreamAfter: 1 })
  const { client, states, heard } = await connected()
  await expect(client.prompt('/play text:2')).rejects.toThrow('connection closed')
  await vi.waitFor(() => expect(client.getConnectionState()).toBe('connected'))
  expect(states).toEqual(['connecting', 'connected', 'reconnecting', 'connected'])
  expect(await client.prompt('/play slow:300')).toEqual({ stopReason: 'end_turn' })
  const offsets = heard.map(({ _meta }) => _meta?.['spindrel-ext']?.offset)
  // A notification that came twice would repeat its offset and make the set smaller than the list.
  expect(new Set(offsets).size).toBe(heard.length)
})

test('a prompt that the agent refused before it began is sent once more', async () => {
  const { client, heard } = await connected()
  workplace.faults().set({ promptConnectionLost: 1 })
  expect(await client.prompt('/play text:1')).toEqual({ stopReason: 'end_turn' })
  // Two notifications are those of a single run, so the repeated prompt was not carried out twice.
  expect(heard).toHaveLength(2)
  // A second refusal is one more than the client makes up for, and the error reaches the caller.
  workplace.faults().set({ promptConnectionLost: 2 })
  await expect(client.prompt('/play text:1')).rejects.toThrow('Connection not found')
})

test('opening a session whose connection was lost brings it back at once, with its past', async () => {
  const { client, heard, infoOf, conversation } = await connected()
  // Cuts the stream before anything comes through, so all that is heard later comes from the
  // replayed past.
  workplace.faults().set({ cutStreamAfter: 0 })
  await expect(client.prompt('/play text:1')).rejects.toThrow('connection closed')
  // Does not wait for the client's own reconnecting, and the past is told because
  // skipHistoryReplay is not set.
  await client.restoreSession(infoOf(conversation))
  expect(client.getConnectionState()).toBe('connected')
  expect(heard.map(({ update }) => update.sessionUpdate)).toEqual([
    'user_message_chunk',
    'agent_message_chunk',
    '__spindrel_session_end_turn',
  ])
})

test('a prompt that waits for one session does not go to another', async () => {
  const { client, heard, infoOf } = await connected()
  workplace.faults().set({ cutStreamAfter: 0 })
  await expect(client.prompt('hello')).rejects.toThrow('connection closed')
  const waiting = client.prompt('hello')
  await client.connect(infoOf(await user.converse()))
  await expect(waiting).rejects.toMatchObject({ code: 'session_superseded' })
  // Nothing was heard from the second session either, so the waiting prompt did not start a turn
  // there.
  expect(heard).toEqual([])
})

test('a session that the agent has given up is not sought again', async () => {
  const { client, states, infoOf, conversation } = await connected()
  // The error comes once only. Had the client tried again, it would have succeeded, so the state
  // and the empty id below prove that it did not.
  const error = { code: -32603, message: 'session not bound', times: 1 }
  workplace.faults().set({ sessionError: error })
  await expect(client.restoreSession(infoOf(conversation))).rejects.toMatchObject({
    rpcCode: -32603,
  })
  expect(client.isSessionExpired()).toBe(true)
  expect(states.at(-1)).toBe('error')
  expect(client.getSessionId()).toBe('')
})

test('an answer that comes too late does not answer the next question', async () => {
  const { client, questions } = await connected()
  const first = client.prompt('/play question')
  await vi.waitFor(() => expect(questions()).toHaveLength(1))
  await client.cancel()
  expect(await first).toEqual({ stopReason: 'cancelled' })
  const second = client.prompt('/play question')
  await vi.waitFor(() => expect(questions()).toHaveLength(2))
  const [old, current] = questions() as [string, string]
  const none = { ok: false, reason: 'no pending question request' }
  // The old id is refused although a question is pending, which stays open and can still be
  // cancelled on the next line.
  expect(await client.answerQuestion(old, { style: 'lively' })).toEqual(none)
  expect(await client.cancelQuestion(current)).toEqual({ ok: true })
  expect(await client.answerQuestion(current, { style: 'plain' })).toEqual(none)
  // Cancelling a question, unlike cancelling the prompt, lets the turn come to its normal end.
  expect(await second).toEqual({ stopReason: 'end_turn' })
})

test('a question that was stopped does not excuse the silence of the next turn', async () => {
  const { client, questions } = await connected()
  const asked = client.prompt('/play question')
  await vi.waitFor(() => expect(questions()).toHaveLength(1))
  await client.cancel()
  await asked
  // Were the stopped question still taken for open, the client would go on waiting for an answer
  // and this limit would not be applied.
  const silent = client.prompt('/play silence', { idleTimeoutMs: 300 })
  await expect(silent).rejects.toMatchObject({ code: 'idle_timeout' })
})

test('a page that was opened anew hears the past, also while the one before still connects', async () => {
  const { client, heard, infoOf, conversation } = await connected()
  await client.prompt('/play text:1')
  await client.disconnect()
  // Empties the array itself, since the callback of the client goes on adding to this very one.
  heard.length = 0
  const place = infoOf(conversation)
  const before = client.restoreSession(place, { skipHistoryReplay: true })
  // Attached before the second restore starts, because that is what makes the first one reject.
  const overtaken = expect(before).rejects.toMatchObject({ code: 'session_superseded' })
  await client.restoreSession(place)
  await overtaken
  // The first restore asked to skip the past and the second did not. The later wish holds, and the
  // turn is told exactly once.
  expect(heard.map(({ update }) => update.sessionUpdate)).toEqual([
    'user_message_chunk',
    'agent_message_chunk',
    '__spindrel_session_end_turn',
  ])
})

test('a prompt stops at once, also before the agent has taken it, and the next one runs', async () => {
  const { client } = await connected()
  // Holds the request back for a second, so the prompt is ended before the agent can have taken
  // it.
  workplace.faults().set({ delayMs: 1_000 })
  const stopped = client.prompt('/play text:1')
  await expect(client.prompt('second')).rejects.toThrow('already prompting')
  client.forceEndPrompt('max_tokens')
  expect(await stopped).toEqual({ stopReason: 'max_tokens' })
  workplace.faults().reset()
  // No prompt is running when this cancel starts, and the one sent right after it must not be
  // taken for its target.
  const late = client.cancel()
  const next = client.prompt('/play slow:300')
  await late
  expect(client.isPrompting()).toBe(true)
  await next
  expect(client.isPrompting()).toBe(false)
})

test('a cancel that reaches the agent late does not stop the prompt that was sent after it', async () => {
  const { client, heard } = await connected()
  const stopped = client.prompt('/play slow:60000')
  await vi.waitFor(() => expect(heard.length).toBeGreaterThan(1))
  // Kept from before the spy, which would otherwise call itself without end.
  const { fetch } = globalThis
  const slow = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Holds back only the cancel, so the next prompt gets to the agent first.
    if (String(init?.body).includes('session/cancel')) await wait(200)
    return fetch(url, init)
  })
  void client.cancel()
  const before = heard.length
  const next = client.prompt('/play slow:300')
  expect([await stopped, await next]).toEqual([
    { stopReason: 'cancelled' },
    { stopReason: 'end_turn' },
  ])
  // What the agent went on to say belongs to no turn of the page any more.
  expect(heard[before]).toMatchObject({ update: { sessionUpdate: 'user_message_chunk' } })
  slow.mockRestore()
})
