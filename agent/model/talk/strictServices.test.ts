import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { createModelAgent } from '../..'
import type { ChatMessage, PromptBlock } from '../..'
import { memoryIn, turnWith } from '../../testing/turnWith'

type Message = Record<string, any>

const call = (id: string, name: string, args: string) => ({
  tool_calls: [{ index: 0, id, function: { name, arguments: args } }],
})

/** What the endpoint is sent with each request, while its model says these things. */
async function messagesSent(
  folder: string,
  { url = 'http://a.test', said = 'Go', history = [] as ChatMessage[] },
  ...deltas: object[]
): Promise<Message[][]> {
  const sent: Message[][] = []
  vi.stubGlobal('fetch', async (_address: string, options: RequestInit) => {
    sent.push(JSON.parse(String(options.body)).messages)
    const delta = deltas.shift() ?? { content: 'Done' }
    return new Response(`data: ${JSON.stringify({ choices: [{ delta, finish_reason: 'stop' }] })}`)
  })
  const prompt: PromptBlock[] = [{ type: 'text', text: said }]
  const turn = turnWith(folder, { prompt, history, memory: memoryIn(folder) })
  await createModelAgent({ url, key: '', model: 'm' }).run(turn)
  vi.unstubAllGlobals()
  return sent
}

const newFolder = () => mkdtempSync(path.join(tmpdir(), 'strict-'))

test.each([
  ['functions.glob', '{"pattern":"*"}', 'glob', '{"pattern":"*"}'],
  ['default_api:glob', '["*"]', 'glob', '{}'],
  ['list files', '"*"', 'list_files', '{}'],
])('a call of %s with %s goes back in a form that services take', async (name, args, ...form) => {
  const [, next] = await messagesSent(newFolder(), {}, { content: '\n', ...call('c1', name, args) })
  const { content, tool_calls: calls } = next!.at(-2)!
  expect([content, calls[0].function.name, calls[0].function.arguments]).toEqual([null, ...form])
})

test('an empty file is no empty message', async () => {
  const folder = newFolder()
  writeFileSync(path.join(folder, 'a.md'), '')
  const [, next] = await messagesSent(folder, {}, call('c1', 'read', '{"file_path":"a.md"}'))
  expect(next!.at(-1)!.content).toBe('(empty)')
})

test('another service knows the calls of earlier ones by names that every service takes', async () => {
  const folder = newFolder()
  const glob = call('functions.glob:0', 'glob', '{"pattern":"*"}')
  await messagesSent(folder, {}, glob, glob)
  const crashed: ChatMessage[] = [
    {
      role: 'assistant',
      content: '',
      thought: '',
      toolCalls: [{ id: folder, name: 'glob', arguments: '{}' }],
    },
    { role: 'tool', toolCallId: folder, content: 'a.md' },
  ]
  const [other] = await messagesSent(folder, { url: 'http://b.test', history: crashed })
  const called = other!.flatMap(({ tool_calls: calls = [] }) => calls.map(({ id }: Message) => id))
  const answered = other!.flatMap(({ tool_call_id: id }) => id ?? [])
  expect(new Set(called).size).toBe(3)
  expect(called.join()).toMatch(/^([a-z\d]{9},?)+$/)
  expect(answered).toEqual(called)
})

test('no request holds half a sign, however a text was cut', async () => {
  const [[message]] = (await messagesSent(newFolder(), { said: '\ud83d! \\ud83d 😀 \ude00' })) as [
    Message[],
  ]
  expect(message!.content).toBe('\ufffd! \\ud83d 😀 \ufffd')
})

test('what the user said in vain goes into the next message, since two in a row are refused', async () => {
  const said = 'Are you there?'
  const history: ChatMessage[] = [{ role: 'user', content: 'Hello?', attachments: [] }]
  const [messages] = await messagesSent(newFolder(), { said, history })
  expect(messages).toEqual([{ role: 'user', content: `Hello?\n\n${said}` }])
})
