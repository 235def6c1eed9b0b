import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { AGENT_METHODS } from '../../src/shared/session'
import { connect, createAgentUser } from '../testing/agentClient'
import type { Conversation } from '../testing/agentClient'
import { startWorkplace } from '../testing/workplace'

const workplace = await startWorkplace()
const user = await createAgentUser(workplace)
beforeEach(() => workplace.faults().reset())

async function open() {
  const conversation = await user.converse()
  const agent = await connect(conversation)
  await agent.load()
  return { conversation, agent }
}

const textOf = ({ update }: { update: Record<string, any> }) => update.content.text

test('a conversation goes on after a restart, with all that was said', async () => {
  const { conversation, agent } = await open()
  expect(await agent.prompt('/play text:3x4')).toEqual({ stopReason: 'end_turn' })
  await workplace.restart()

  const { sandbox_id, session_id } = conversation
  const again = await connect({ ...(await user.converse({ sandbox_id })), session_id })
  expect((await again.load()).result).toMatchObject({ sessionId: session_id })
  const past = again.updates('agent_message_chunk')
  const pieces = agent.updates('agent_message_chunk').map(textOf)
  expect(pieces).toHaveLength(3)
  expect(past.map(textOf)).toEqual([pieces.join('')])
  expect(past.every(({ _meta }) => _meta['spindrel-ext'].mode === 'history')).toBe(true)
})

test.each([null, [null], { type: 'text', text: 'hi' }, [{ type: 'text', text: 7 }], ['hi']])(
  'the prompt %j is refused, and the conversation goes on',
  async (prompt) => {
    const { agent } = await open()
    expect(await agent.prompt(prompt)).toMatchObject({ code: -32602 })
    expect(await agent.prompt('/play text:1')).toEqual({ stopReason: 'end_turn' })
  },
)

test('a past in the older form can be read, with all that is sound in it', async () => {
  const { conversation, agent } = await open()
  await agent.prompt('hello')
  const { sandbox_id, session_id: sessionId } = conversation
  const folder = path.join(workplace.dataDir, 'sandboxes', sandbox_id, 'sessions')
  const message = (sessionUpdate: string, content: unknown, offset: number) => ({
    jsonrpc: '2.0',
    method: AGENT_METHODS.update,
    params: {
      sessionId,
      update: { sessionUpdate, content },
      _meta: { 'spindrel-ext': { offset, requestId: 'r' } },
    },
  })
  const lines = [
    JSON.stringify(message('user_message_chunk', [null], 0)),
    '{"jsonrpc": "2.0", "method": "sess',
    JSON.stringify(message('agent_message_chunk', { type: 'text', text: 'Good morning' }, 2)),
  ]
  writeFileSync(path.join(folder, `${sessionId}.jsonl`), lines.join('\n'))
  await workplace.restart()

  const again = await connect({ ...(await user.converse({ sandbox_id })), session_id: sessionId })
  await again.load()
  expect(again.updates('agent_message_chunk').map(textOf)).toEqual(['Good morning'])
  expect(await again.prompt('/play text:1')).toEqual({ stopReason: 'end_turn' })
  const offsets = again
    .updates('agent_message_chunk')
    .map(({ _meta }) => _meta['spindrel-ext'].offset)
  expect(offsets).toEqual([2, 6])
})

test('whoever asks again does not wait for the turn before', async () => {
  const { agent } = await open()
  const given = agent.prompt('/play silence')
  await agent.next(({ method }) => method === AGENT_METHODS.update)
  expect(await agent.prompt('/play text:1')).toEqual({ stopReason: 'end_turn' })
  expect(await given).toEqual({ stopReason: 'cancelled' })
})

test('a question survives the connection that it was asked over, and stays in the history', async () => {
  const { conversation, agent } = await open()
  void agent.prompt('/play question')
  const isQuestion = (message: { method?: string }) => message.method === AGENT_METHODS.question
  const { id } = await agent.next(isQuestion)

  const second = await connect(conversation)
  await second.load()
  expect((await second.next(isQuestion)).id).toBe(id)
  const outcome = { outcome: 'submitted', data: { answers: { style: 'plain' } } }
  await second.send({ id, result: { outcome } })
  await second.next(({ method }) => method === AGENT_METHODS.endTurn)
  expect(second.updates('tool_call_update').at(-1)?.update).toMatchObject({
    status: 'completed',
    rawOutput: [{ text: 'q-0 → plain' }],
  })
  expect((await second.send({ id, result: { outcome } })).body?.error).toBeDefined()
})

test('several questions are answered at once, and each answer stays with its question', async () => {
  const { agent } = await open()
  const turn = agent.prompt('/play questions')
  const { id } = await agent.next(({ method }) => method === AGENT_METHODS.question)
  const answers = { format: 'portrait', colours: '绿色\n蓝色' }
  await agent.send({ id, result: { outcome: { outcome: 'submitted', data: { answers } } } })
  expect(await turn).toEqual({ stopReason: 'end_turn' })
  const [{ text }] = agent.updates('tool_call_update').at(-1)!.update.rawOutput
  expect(text.split('\n')).toEqual(['q-0 → portrait', 'q-1 → 绿色', 'q-1 → 蓝色', 'q-2 → '])
})

test('what is written for a page to draw arrives whole', async () => {
  const { agent } = await open()
  const script = '/play markdown:2 drawing suggestions hostile'
  expect(await agent.prompt(script)).toEqual({ stopReason: 'end_turn' })
  const answer = agent.updates('agent_message_chunk').map(textOf).join('')
  expect(answer.match(/<invoke name="show_widget">.*?<\/invoke>/gs)).toHaveLength(2)
  expect(answer).toContain('(suggest)')
})

test('the practice agent says what was attached, and where it lies', async () => {
  const { agent } = await open()
  const png = Buffer.from('\x89PNG 1234', 'latin1').toString('base64')
  const away = `${workplace.origin()}/nowhere`
  await agent.prompt([
    { type: 'image', uri: '', data: png, _meta: { filename: 'cat.png' } },
    { type: 'resource_link', name: 'brief.md', uri: 'data:text/plain,poster' },
    { type: 'resource_link', name: 'gone.md', uri: away },
    { type: 'text', text: 'Read attachments/brief.md' },
  ])
  const answer = agent.updates('agent_message_chunk').map(textOf).join('')
  expect(answer).toContain('cat.png: a picture, 9 B')
  expect(answer).toContain('brief.md: 6 B, put into /workspace/attachments/brief.md')
  expect(answer).toContain("gone.md: can't be read (HTTP 404)")
  expect(answer).toMatch(/reads:\s+```\s+poster/)
})

test('a session of another sandbox is not bound', async () => {
  const { conversation } = await open()
  const other = await user.converse()
  for (const session_id of [conversation.session_id, 'ses-unknown']) {
    const agent = await connect({ ...other, session_id })
    expect((await agent.load()).error?.code).toBe(-32603)
    expect(await agent.prompt('hello')).toMatchObject({ code: -32603 })
  }
  expect((await fetch(conversation.link, { headers: { Authorization: 'Bearer x' } })).status).toBe(
    401,
  )
})

test('a turn that broke off has no end in the history, until the agent starts anew and says so', async () => {
  const { conversation, agent } = await open()
  await agent.prompt('/play late')
  await agent.next(({ params }) => JSON.stringify(params ?? '').includes('结束之后'))
  await agent.prompt('/play unfinished')
  const load = async (place: Conversation) => {
    const again = await connect(place)
    await again.load()
    const ends = again.heard.filter(({ method }) => method === AGENT_METHODS.endTurn)
    return {
      ends: ends.map(({ params }) => (params as { stopReason: string }).stopReason),
      failures: again.updates('session_info_update').map(({ update }) => update.message),
    }
  }
  expect(await load(conversation)).toEqual({ ends: ['end_turn'], failures: [] })

  const { sandbox_id, session_id } = conversation
  for (let start = 0; start < 2; start++) {
    await workplace.restart()
    const place = { ...(await user.converse({ sandbox_id })), session_id }
    expect(await load(place)).toEqual({
      ends: ['end_turn', 'error'],
      failures: [expect.stringContaining('中断')],
    })
  }
})

test('a failure is told before the end that it causes', async () => {
  const { agent } = await open()
  expect(await agent.prompt('/play error:boom')).toEqual({ stopReason: 'error' })
  expect(agent.updates('session_info_update')[0]?.update).toMatchObject({ message: 'boom' })
})

test('rolling back brings the files of that moment, and an unknown version changes nothing', async () => {
  const { conversation, agent } = await open()
  const { sandbox_id } = conversation
  const read = async () => {
    const [place, headers] = [
      conversation.e2b_data_endpoint,
      { 'x-access-token': conversation.token },
    ]
    return (await fetch(`${place}/files?path=/workspace/a.md`, { headers })).text()
  }
  await agent.prompt('create a.md with one')
  await agent.prompt('create a.md with two')
  await agent.prompt('thanks')
  const { items } = (await user.ask('conversation/checkpoints', { sandbox_id })).data
  const first = items.find((item: { description: string }) => item.description.endsWith('one'))

  const unknown = { sandbox_id, checkpoint_id: 'cp-unknown' }
  expect((await user.ask('conversation/recreate', unknown)).code).toBe(404)
  expect(await read()).toBe('two\n')
  const { data } = await user.ask('conversation/recreate', {
    sandbox_id,
    checkpoint_id: first.checkpoint_id,
  })
  expect(data).toMatchObject({ action: 'RESTORED', skills_lost: false })
  expect(await read()).toBe('one\n')
})
