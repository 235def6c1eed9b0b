/*
 * Plays turns that stop for the user and answers them as a page would. A turn is started without
 * waiting for it, the question is answered through the client, and then the turn is awaited, since
 * it can't end before its answer. The tests cover questions, approval of a plan and questions of a
 * sub-agent. Each test opens its own session in one built runtime.
 */
import { expect, test } from 'vitest'
import { buildRuntime } from './testing/runtimeChild'
import { connectRuntime } from './testing/runtimeClient'

const runtime = await buildRuntime()

test('a question is answered, or dismissed with nothing chosen', async () => {
  const { client, session } = await runtime.open()
  const first = session.say('/play question')
  const asked = await client.answer({ answers: [{ id: 'style', selected: ['简约'] }] })
  await first
  const [call] = session.events('tool/call')
  // The page finds the question that it shows by this id.
  expect(asked.eventId).toBe(call!.data.callId)
  expect(session.events('tool/result')[0]!.data.message.content[0]!.text).toBe('q-0 → 简约')
  const second = session.say('/play question')
  await client.answer({ answers: [{ id: 'style', selected: [] }] })
  await second
  // The stream runs on over both turns: the answer to the first question and then the words for
  // the dismissed one.
  expect(session.streamed()).toBe('收到：简约好的，先不决定。')
})

test('an open question is asked again over a new connection, and withdrawn with its turn', async () => {
  const { address, session } = await runtime.open()
  const turn = session.say('/play question')
  // Connects while the question is open, so it can learn of it only if the runtime asks again.
  const again = await connectRuntime(address)
  const { eventId } = await again.until(
    () => again.interactions.find((item) => item.type === 'waterfall') as { eventId: string },
  )
  const { sessionId } = session
  // The cancel comes over the new connection and ends the turn that the first one started.
  await again.call('session/cancel', { request: { sessionId } })
  expect(await turn).toEqual({ kind: 'cancelled' })
  await again.until(() => again.interactions.find((item) => item.type === 'cancel'))
  // The withdrawal names the same event, which lets a page close the right question.
  expect(again.interactions.at(-1)).toEqual({ type: 'cancel', eventId })
})

test('nothing changes before the plan is approved', async () => {
  const { client, session } = await runtime.open()
  // Plays one turn and answers its question if a value is given. The result is that of the
  // session's latest tool call, as earlier turns left theirs in the list.
  const resultOf = async (text: string, value?: unknown) => {
    const turn = session.say(text)
    if (value) await client.answer(value)
    await turn
    const { isError, content } = session.events('tool/result').at(-1)!.data.message
    return [isError, content[0]?.text]
  }
  const sentBack = session.say('/play review')
  // Nothing selected sends the plan back, so the session stays in planning for the next two steps.
  const asked = await client.answer({ answers: [{ id: 'plan', selected: [] }] })
  await sentBack
  expect(asked.request).toMatchObject({
    questions: [{ detail: expect.stringContaining('画出草图'), options: [{ approve: true }, {}] }],
  })
  // Writing a file and running a command are both refused, with a result that is an error and
  // names the plan.
  expect(await resultOf('新建 a.md 内容：x')).toEqual([true, expect.stringContaining('plan')])
  expect(await resultOf('/play command:ls')).toEqual([true, expect.stringContaining('plan')])
  const approved = { answers: [{ id: 'plan', selected: ['批准'] }] }
  expect(await resultOf('/play review', approved)).toEqual([
    false,
    expect.stringContaining('approved'),
  ])
  // The same request as before the approval now writes the file, so the approval alone made the
  // difference.
  expect(await resultOf('新建 a.md 内容：x')).toEqual([false, 'Written: a.md'])
})

test('a sub-agent works in a session below, and asks where a screen shows it', async () => {
  const { client, session } = await runtime.open()
  const turn = session.say('/play subagent:question')
  const asked = await client.answer({ answers: [{ id: 'style', selected: ['活泼'] }] })
  // The question comes from the sub-agent but bears the id of the session above it, which is the
  // one on the screen.
  expect(asked.agentId).toBe(session.sessionId)
  await turn
  expect(session.events('tool/result')[0]!.data.message.content[0]!.text).toBe('收到：活泼')
  // The sub-agent's session remains in the list after its turn, tied to its parent and no longer
  // running.
  const { sessions } = await client.call('session/list', { _request: {} })
  expect(sessions.filter(({ origin }) => origin === 'subagent')).toMatchObject([
    { parentSessionId: session.sessionId, running: false },
  ])
})
