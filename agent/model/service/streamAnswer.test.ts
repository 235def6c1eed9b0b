import { createServer } from 'node:http'
import type { IncomingHttpHeaders } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WORKSPACE_TOOLS } from '../../tools'
import type { ModelProtocol } from '../settings'
import { assistantMessage } from '../talk/messages'
import { streamAnswer } from './streamAnswer'

const KEY = 'sk-very-secret'
let pieces: object[] = []
let end = ''
let ending: 'well' | 'cut' | 'never' = 'well'
let contentType = ''
let asked: { url?: string; headers: IncomingHttpHeaders; body: Record<string, any> }

const service = createServer(async (request, response) => {
  let body = ''
  for await (const chunk of request) body += chunk
  asked = { url: request.url, headers: request.headers, body: JSON.parse(body) }
  response.writeHead(200, { 'content-type': contentType })
  for (const piece of pieces) response.write(`data: ${JSON.stringify(piece)}\n\n`)
  response.write(end)
  if (ending === 'cut') setTimeout(() => response.destroy(), 20)
  if (ending === 'well') response.end()
})
beforeAll(() => new Promise<void>((ready) => service.listen(0, '127.0.0.1', ready)))
afterAll(() => {
  service.closeAllConnections()
  service.close()
})

async function ask(
  api: ModelProtocol,
  answer: object[],
  { last = '', ends = 'well' as typeof ending, path = '', type = 'text/event-stream' } = {},
) {
  ;[pieces, end, ending, contentType] = [answer, last, ends, type]
  const { port } = service.address() as AddressInfo
  const heard = { text: '', thought: '' }
  const reply = await streamAnswer(
    { url: `http://127.0.0.1:${port}${path}`, key: KEY, model: 'm', api },
    {
      system: 'Be kind',
      messages: [{ role: 'user', content: 'Hello' }],
      tools: WORKSPACE_TOOLS,
      signal: new AbortController().signal,
      maxTokens: 9000,
    },
    {
      text: (piece) => void (heard.text += piece),
      thought: (piece) => void (heard.thought += piece),
      call: () => {},
      alive: () => {},
    },
  )
  return { ...reply, ...heard }
}

const completions = [
  { choices: [{ delta: { reasoning_content: 'hm' } }] },
  { choices: [{ delta: { content: 'Hi' } }] },
  {
    choices: [
      {
        delta: {
          tool_calls: [{ index: 0, id: 'c1', function: { name: 'glob', arguments: '{"a":1}' } }],
        },
      },
    ],
  },
  { choices: [{ delta: {}, finish_reason: 'tool_calls' }] },
]

const called = { type: 'function_call', id: 'f1', call_id: 'c1', name: 'glob' }
const responses = [
  { type: 'response.created', response: { id: 'r', created_at: 1, model: 'm' } },
  {
    type: 'response.output_item.added',
    output_index: 0,
    item: { type: 'reasoning', id: 't1', summary: [] },
  },
  {
    type: 'response.reasoning_summary_text.delta',
    item_id: 't1',
    summary_index: 0,
    delta: 'hm',
  },
  { type: 'response.output_item.done', output_index: 0, item: { type: 'reasoning', id: 't1' } },
  { type: 'response.output_item.added', output_index: 1, item: { type: 'message', id: 'm1' } },
  { type: 'response.output_text.delta', item_id: 'm1', delta: 'Hi' },
  { type: 'response.output_item.done', output_index: 1, item: { type: 'message', id: 'm1' } },
  { type: 'response.output_item.added', output_index: 2, item: { ...called, arguments: '' } },
  {
    type: 'response.output_item.done',
    output_index: 2,
    item: { ...called, arguments: '{"a":1}', status: 'completed' },
  },
  {
    type: 'response.completed',
    response: { usage: { input_tokens: 1, output_tokens: 1 } },
  },
]

const block = (index: number, content_block: object, delta: object) => [
  { type: 'content_block_start', index, content_block },
  { type: 'content_block_delta', index, delta },
  { type: 'content_block_stop', index },
]
const messages = [
  {
    type: 'message_start',
    message: { id: 'm', model: 'm', role: 'assistant', usage: { input_tokens: 1 } },
  },
  ...block(0, { type: 'thinking', thinking: '' }, { type: 'thinking_delta', thinking: 'hm' }),
  ...block(1, { type: 'text', text: '' }, { type: 'text_delta', text: 'Hi' }),
  ...block(
    2,
    { type: 'tool_use', id: 'c1', name: 'glob', input: {} },
    { type: 'input_json_delta', partial_json: '{"a":1}' },
  ),
  { type: 'message_delta', delta: { stop_reason: 'tool_use' }, usage: { output_tokens: 1 } },
  { type: 'message_stop' },
]

const bearer = { authorization: `Bearer ${KEY}` }
const protocols = [
  ['openai-completions', completions, '/chat/completions', 'max_tokens', bearer],
  ['openai-responses', responses, '/responses', 'max_output_tokens', bearer],
  ['anthropic-messages', messages, '/v1/messages', 'max_tokens', { 'x-api-key': KEY }],
] as const

test.each(protocols)(
  '%s brings thoughts, text and tool calls',
  async (api, answer, path, limit, headers) => {
    expect(await ask(api, [...answer])).toMatchObject({
      thought: 'hm',
      text: 'Hi',
      toolCalls: [{ id: 'c1', name: 'glob', arguments: '{"a":1}' }],
      finishReason: 'tool-calls',
    })
    expect(asked).toMatchObject({ url: path, headers, body: { [limit]: 9000 } })
  },
)

test('what a model thinks between its words goes back in its place', async () => {
  const [start, ...blocks] = messages
  const thought = { type: 'thinking', thinking: '' }
  const more = block(3, thought, { type: 'thinking_delta', thinking: 'So' })
  const answer = [start!, ...blocks.slice(0, 6), ...more, ...blocks.slice(6)]
  const { content } = assistantMessage(await ask('anthropic-messages', answer))
  const parts = [{ text: 'hm' }, { text: 'Hi' }, { text: 'So' }, { type: 'tool-call' }]
  expect(content).toMatchObject(parts)
})

test.each(protocols)('an answer of %s that breaks off fails', async (api, answer) => {
  const half = answer.slice(0, -2)
  await expect(ask(api, half)).rejects.toThrow(/中断了回答$/)
  for (const come of [half, []])
    await expect(ask(api, come, { ends: 'cut' })).rejects.toThrow(/中断了回答：\S+/)
})

test('a service that ends no answer with a word is understood from the second one on', async () => {
  const half = completions.slice(0, -2)
  const other = { path: '/wordless' }
  await expect(ask('openai-completions', half, other)).rejects.toMatchObject({
    refusal: { meaning: 'broken off' },
  })
  for (const _answer of [1, 2])
    expect(await ask('openai-completions', half, other)).toMatchObject({ text: 'Hi' })
  const cut = ask('openai-completions', half, { ...other, ends: 'cut' })
  await expect(cut).rejects.toMatchObject({ refusal: { meaning: 'broken off' } })
})

test('an answer without end is given up, and not asked for again', async () => {
  const piece = { choices: [{ delta: { content: 'x'.repeat(2 ** 15) } }] }
  const endless = ask('openai-completions', Array(31).fill(piece), { ends: 'never' })
  await expect(endless).rejects.toMatchObject({
    refusal: { meaning: 'no answer' },
    message: expect.stringContaining('没有尽头'),
  })
})

test('a whole answer stands, however its connection ends', async () => {
  const [, said] = completions
  const last = 'data: [DONE]\n\n'
  expect(await ask('openai-completions', completions, { ends: 'cut' })).toMatchObject({
    text: 'Hi',
  })
  expect(await ask('openai-completions', [said!], { last })).toMatchObject({ text: 'Hi' })
})

test('neither records without a part of an answer nor errors that are null break it', async () => {
  const usage = { prompt_tokens: 5, completion_tokens: 2, total_tokens: 7 }
  const [, said, ...rest] = completions
  const pieces = [said!, ...rest].map((piece) => ({ ...piece, error: null }))
  const answer = [{ type: 'ping' }, ...pieces, { type: 'ping', error: null }, { usage }]
  expect(await ask('openai-completions', answer)).toMatchObject({
    text: 'Hi',
    finishReason: 'tool-calls',
    usedTokens: 7,
  })
})

const hi = { choices: [{ delta: { content: 'Hi' } }] }
const whole = {
  choices: [{ message: { role: 'assistant', content: 'Hi' }, finish_reason: 'stop' }],
}
const lines = (...records: object[]) =>
  records.map((one) => `data:${JSON.stringify(one)}\n`).join('')

test.each([
  ['that ends without a reason', 'text/event-stream', `${lines(hi)}\ndata:[DONE]\n\n`],
  ['without empty lines', 'text/event-stream', lines(hi, hi, whole)],
  ['with texts as numbers', '', lines({ ...whole, usage: { prompt_tokens: '5' } })],
  ['under a wrong name', 'application/json', lines(whole)],
  ['in one piece', 'application/json', JSON.stringify(whole, null, 2)],
])('an answer %s is read all the same', async (_form, type, last) => {
  const { text } = await ask('openai-completions', [], { type, last })
  expect(text).toMatch(/^(Hi)+$/)
})

test('arguments may come as what they mean', async () => {
  const tool_calls = [{ id: 'c1', function: { name: 'glob', arguments: { pattern: '*' } } }]
  const { toolCalls } = await ask('openai-completions', [
    { choices: [{ delta: { tool_calls } }] },
    whole,
  ])
  expect(toolCalls).toMatchObject([{ arguments: '{"pattern":"*"}' }])
})

test('an Anthropic-style service may leave out its counts, and send news of its own', async () => {
  const answer = messages.map((record) =>
    'message' in record
      ? { ...record, message: { id: 'm', role: 'assistant' } }
      : { ...record, usage: null },
  )
  answer.splice(1, 0, { type: 'news' } as never)
  expect(await ask('anthropic-messages', answer)).toMatchObject({
    text: 'Hi',
    toolCalls: [{ id: 'c1' }],
  })
})

test('an answer of which nothing is understood is not asked for again, unless it was cut off', async () => {
  const strange = [messages[0]!, { output: 'Hi' }]
  await expect(ask('anthropic-messages', strange)).rejects.toMatchObject({
    refusal: { meaning: 'no answer' },
    message: '无法识别模型服务的回答：{"output":"Hi"}',
  })
  const cut = ask('anthropic-messages', strange, { ends: 'cut' })
  await expect(cut).rejects.toMatchObject({ refusal: { meaning: 'broken off' } })
})

test.each([
  ['application/json', '{"code":1,"msg":"No balance"}', 'No balance'],
  [
    'text/html; charset=utf-8',
    '<title>Welcome</title><p>To the console',
    '该地址返回的是网页「Welcome」，请检查 Base URL',
  ],
  ['text/html', '<script src="app.js"></script>', '该地址返回的是网页，请检查 Base URL'],
])('%s is no answer, whatever its status says', async (type, last, reason) => {
  await expect(ask('openai-completions', [], { type, last })).rejects.toThrow(
    expect.objectContaining({ message: reason }),
  )
})

const failing = (status_code: number, status_msg: string) => ({
  choices: null,
  base_resp: { status_code, status_msg },
})
const provider = { code: 502, message: 'Provider disconnected' }

test.each([
  ['application/json', JSON.stringify(failing(1002, 'Slower')), 'Slower', 'too fast'],
  ['text/event-stream', lines(failing(1002, 'Slower')), 'Slower', 'too fast'],
  ['text/event-stream', lines(hi, failing(1027, 'Bad words')), 'Bad words', 'content refused'],
  [
    'text/event-stream',
    lines(hi, { error: provider, choices: [{ delta: { content: '' }, finish_reason: 'error' }] }),
    provider.message,
    'busy',
  ],
])('a failure within %s %s is judged by its code', async (type, last, message, meaning) => {
  const failure = expect.objectContaining({
    message,
    refusal: expect.objectContaining({ meaning }),
  })
  await expect(ask('openai-completions', [], { type, last })).rejects.toThrow(failure)
})

test('the address of an Anthropic-style service may end in its version', async () => {
  await ask('anthropic-messages', messages, { path: '/api/v1/' })
  expect(asked.url).toBe('/api/v1/messages')
})

test.each([
  ['openai-completions', completions, { error: { message: `Bad key ${KEY}` } }],
  ['openai-completions', completions, { error: `Bad key ${KEY}` }],
  ['openai-responses', responses, { type: 'error', message: `Bad key ${KEY}` }],
  ['anthropic-messages', messages, { type: 'error', error: { message: `Bad key ${KEY}` } }],
] as const)(
  'an error inside an answer of %s fails it with its words',
  async (api, answer, piece) => {
    const fields = { sequence_number: 1, code: 'x', param: null }
    const error = api === 'openai-responses' ? { ...piece, ...fields } : piece
    await expect(ask(api, [...answer.slice(0, -2), error], { ends: 'never' })).rejects.toThrow(
      expect.objectContaining({ message: 'Bad key ***' }),
    )
  },
)
