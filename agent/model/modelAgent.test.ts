import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createAgent } from '..'
import type { AgentUpdate, Turn } from '..'
import { createWorkspace } from '../workspace'

const folder = mkdtempSync(path.join(tmpdir(), 'model-agent-'))
/** What the endpoint answers to each request in turn, and what it was asked. */
let answers: Array<{ refusal?: string; deltas?: object[]; finish?: string }> = []
let asked: Array<{ messages: Array<Record<string, any>> }> = []

const endpoint = createServer(async (request, response) => {
  let body = ''
  for await (const chunk of request) body += chunk
  asked.push(JSON.parse(body))
  const { refusal, deltas = [], finish = 'stop' } = answers.shift()!
  if (refusal !== undefined) return response.writeHead(429).end(refusal)
  for (const delta of deltas)
    response.write(`data: ${JSON.stringify({ choices: [{ delta }] })}\n\n`)
  response.end(`data: ${JSON.stringify({ choices: [{ delta: {}, finish_reason: finish }] })}`)
})
beforeAll(() => new Promise<void>((ready) => endpoint.listen(0, '127.0.0.1', ready)))
afterAll(() => {
  endpoint.close()
  rmSync(folder, { recursive: true })
})

async function run(given: typeof answers, changes: Partial<Turn> = {}) {
  answers = given
  asked = []
  const updates: AgentUpdate[] = []
  const { port } = endpoint.address() as AddressInfo
  const agent = createAgent({ AGENT_MODEL_URL: `http://127.0.0.1:${port}/v1/`, AGENT_MODEL: 'm' })
  const stopReason = await agent.run({
    prompt: [{ type: 'text', text: 'Write a poem' }],
    history: [],
    systemPrompt: '',
    model: 'm',
    workspace: createWorkspace(folder),
    signal: new AbortController().signal,
    emit: (update) => void updates.push(update),
    ask: async () => ({ question: 'short' }),
    file: () => {},
    fail: () => {},
    afterEnd: () => {},
    forgetEnd: () => {},
    ...changes,
  })
  return { stopReason, updates, kinds: updates.map((update) => update.sessionUpdate) }
}

const call = (name: string, args: object, id = 'c1') => ({
  tool_calls: [{ index: 0, id, function: { name, arguments: JSON.stringify(args) } }],
})

test('the model works with its tools until it has nothing more to ask for', async () => {
  const write = call('write_file', { path: 'poem.md', content: 'roses' })
  const whole = write.tool_calls[0]!.function.arguments
  const [first, rest] = [whole.slice(0, 9), whole.slice(9)]
  const { stopReason, kinds, updates } = await run([
    {
      deltas: [
        { reasoning_content: 'hm' },
        { content: 'I will ' },
        {
          tool_calls: [{ index: 0, id: 'c1', function: { name: 'write_file', arguments: first } }],
        },
        { tool_calls: [{ index: 0, function: { arguments: rest } }] },
      ],
    },
    { deltas: [call('ask_user', { question: 'How long?' })] },
    { deltas: [{ content: 'Done' }] },
  ])
  expect(stopReason).toBe('end_turn')
  expect(kinds).toEqual([
    'agent_thought_chunk',
    'agent_message_chunk',
    'tool_call',
    'tool_call_update',
    'tool_call',
    'tool_call_update',
    'agent_message_chunk',
  ])
  expect(readFileSync(path.join(folder, 'poem.md'), 'utf8')).toBe('roses')
  expect(updates[2]).toMatchObject({ locations: [{ path: '/workspace/poem.md' }] })
  expect(asked[2]!.messages.at(-1)).toEqual({ role: 'tool', tool_call_id: 'c1', content: 'short' })
})

test.each([
  ['write_file', { path: '../escaped.md', content: 'x' }, 'Outside the workspace'],
  ['write_file', { path: '/tmp/escaped.md', content: 'x' }, 'Outside the workspace'],
  ['write_file', { path: 'a.md', content: { a: 1 } }, '"content" must be given as string'],
  ['read_file', { path: 'none.md' }, 'No such file: /workspace/none.md'],
  ['ask_user', {}, '"question" must be given as string'],
  ['toString', {}, 'no tool'],
])('the model hears why %s with %j failed', async (name, args, reason) => {
  await run([{ deltas: [call(name, args)] }, { deltas: [{ content: 'Sorry' }] }])
  expect(asked[1]!.messages.at(-1)!.content).toContain(reason)
})

test('calls without an id, with a repeated name or with broken arguments can be sent back', async () => {
  const piece = (index: number, name: string, args: string) => ({
    tool_calls: [{ index, function: { name, arguments: args } }],
  })
  const deltas = [
    piece(0, 'list_files', '{'),
    piece(0, 'list_files', '}'),
    piece(1, 'write_file', '{"path": "a.md", "cont'),
  ]
  await run([{ deltas }, { deltas: [{ content: 'Sorry' }] }])
  const [asking, listed, written] = asked[1]!.messages.slice(-3)
  const calls = asking!.tool_calls as Array<{ id: string; function: { arguments: string } }>
  expect(calls.map((one) => JSON.parse(one.function.arguments))).toEqual([{}, {}])
  expect(new Set(calls.map(({ id }) => id)).size).toBe(2)
  expect([listed, written].map((one) => one!.tool_call_id)).toEqual(calls.map(({ id }) => id))
  expect(listed!.content).not.toContain('no tool')
  expect(written!.content).toContain('Failed')
})

test('an answer that breaks off fails the turn', async () => {
  await expect(run([{ deltas: [{ content: 'Half an' }], finish: '' }])).rejects.toThrow('broke off')
})

test.each([
  ['length', 'max_tokens'],
  ['content_filter', 'refusal'],
])('a model that stops for "%s" ends the turn as "%s"', async (finish, expected) => {
  expect((await run([{ deltas: [{ content: 'x' }], finish }])).stopReason).toBe(expected)
})

test.each(['{"error":{"message":"Slow down"}}', '{"message":"Slow down"}', 'Slow down'])(
  'a request that is refused with %s fails the turn with the reason alone',
  async (refusal) => {
    await expect(run([{ refusal }])).rejects.toThrow(/^429 Slow down$/)
  },
)
