/*
 * Runs the whole agent against a small HTTP server on this machine that answers from a script.
 * Each test hands its answers to run, which resets the script and the record of requests, then
 * returns the stop reason and the updates; a turn that fails rejects instead. Both the answers and
 * the record are shared by all tests, so two runs must not overlap. Files land in one temporary
 * folder that lasts until the end, so a test may find what earlier ones wrote.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createAgent } from '..'
import type { AgentUpdate, Sign, Turn } from '..'
import { receiveAttachments } from '../attachments/attachments'
import { turnWith } from '../testing/turnWith'
import { createWorkspace } from '../workspace'

/**
 * The agent gets it as its key; where the endpoint repeats it, the tests expect *** in its place.
 */
const KEY = 'sk-very-secret'
const folder = mkdtempSync(path.join(tmpdir(), 'model-agent-'))
const receive: Turn['receive'] = (prompt) =>
  receiveAttachments(prompt, createWorkspace(folder), new AbortController().signal)
/**
 * The server looks at the fields in a fixed order: retryAfter, then refusal, and only then the
 * parts of a streamed answer.
 */
interface Answer {
  /** Comes within the answer. */
  error?: string
  refusal?: string
  /** The service wants to be left alone for so many seconds. */
  retryAfter?: number
  deltas?: object[]
  /**
   * An empty string is sent as it is; only a missing value becomes "stop".
   */
  finish?: string
  /**
   * The connection is torn down after the deltas, without a finish reason.
   */
  isCut?: boolean
}
/** What the endpoint answers to each request in turn, and what it was asked. */
let answers: Answer[] = []
let asked: Array<{ messages: Array<Record<string, any>> }> = []

const endpoint = createServer(async (request, response) => {
  let body = ''
  for await (const chunk of request) body += chunk
  asked.push(JSON.parse(body))
  // Takes one answer for each request, retries included, so a script must hold as many answers as
  // the agent will ask for.
  const { error, refusal, retryAfter, deltas = [], finish = 'stop', isCut } = answers.shift()!
  if (retryAfter) return response.writeHead(429, { 'retry-after': String(retryAfter) }).end()
  // Compared with undefined, so that an empty body can be a refusal too.
  if (refusal !== undefined) return response.writeHead(401).end(refusal)
  for (const delta of deltas)
    response.write(`data: ${JSON.stringify({ choices: [{ delta }] })}\n\n`)
  // Unless the answer is cut, the usual end with its finish reason still follows the error.
  if (error) response.write(`data: ${JSON.stringify({ error: { message: error } })}\n\n`)
  // The short delay gives the deltas time to reach the agent before the connection breaks.
  if (isCut) return void setTimeout(() => response.destroy(), 20)
  // No blank line closes this last event, so the finish reason has to be read from what is left
  // when the stream ends.
  response.end(`data: ${JSON.stringify({ choices: [{ delta: {}, finish_reason: finish }] })}`)
})
// Port 0 lets the system pick a free one; run reads it from the server's address.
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
  const env = {
    AGENT_MODEL_URL: `http://127.0.0.1:${port}/v1/`,
    AGENT_MODEL_KEY: KEY,
    AGENT_MODEL: 'm',
  }
  const agent = createAgent(env, () => undefined)
  const emit: Turn['emit'] = (update) => void updates.push(update)
  // The changes come last and win over the defaults; a test that gives its own emit therefore gets
  // no updates back.
  const stopReason = await agent.run(turnWith(folder, { emit, receive, ...changes }))
  return { stopReason, updates, kinds: updates.map((update) => update.sessionUpdate) }
}

/**
 * A whole call in one piece. Unless told otherwise, calls of different answers share the id c1.
 */
const call = (name: string, args: object, id = 'c1') => ({
  tool_calls: [{ index: 0, id, function: { name, arguments: JSON.stringify(args) } }],
})

test('the model works with its tools until it has nothing more to ask for', async () => {
  const write = call('write', { file_path: 'poem.md', content: 'roses' })
  const whole = write.tool_calls[0]!.function.arguments
  // The cut after nine characters leaves '{"file_pa', so neither piece can be parsed alone.
  const [first, rest] = [whole.slice(0, 9), whole.slice(9)]
  const { stopReason, kinds, updates } = await run([
    {
      deltas: [
        { reasoning_content: 'hm' },
        { content: 'I will ' },
        {
          tool_calls: [{ index: 0, id: 'c1', function: { name: 'write', arguments: first } }],
        },
        { tool_calls: [{ index: 0, function: { arguments: rest } }] },
      ],
    },
    { deltas: [call('AskUserQuestion', { questions: [{ question: 'How long?' }] })] },
    { deltas: [{ content: 'Done' }] },
  ])
  expect(stopReason).toBe('end_turn')
  // The write came in two pieces but is announced once.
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
  expect(asked[2]!.messages.at(-1)).toEqual({
    role: 'tool',
    tool_call_id: 'c1',
    content: 'q-0 → short',
  })
})

test('a model that says nothing is asked again, and has failed then unless it has worked', async () => {
  const silence = { deltas: [{ content: '' }] }
  // Two silent answers in a row are enough to fail a turn in which no tool has run.
  await expect(run([silence, silence])).rejects.toThrow('模型没有给出回答')
  const glob = { deltas: [call('glob', { pattern: '*' })] }
  // The same silence after a tool call ends the turn normally.
  expect((await run([glob, {}, {}])).stopReason).toBe('end_turn')
  const { updates } = await run([glob, silence, { deltas: [{ content: 'Two files' }] }])
  // The first two updates belong to the glob call and carry no text of the model.
  expect(saidIn(updates.slice(2))).toBe('Two files')
})

test('a model that asks for the same without end is told so, and stopped in the end', async () => {
  const again = { deltas: [call('glob', { pattern: '*' })] }
  // The folder doesn't change between the calls, so each brings the same result; the hundred
  // answers are far more than may be used.
  expect((await run(Array(100).fill(again))).stopReason).toBe('max_turn_requests')
  expect(asked.length).toBeLessThan(30)
  // The third request holds the results of two equal calls, which is still too early for the hint.
  expect(asked[2]!.messages.at(-1)!.content).not.toContain('something else')
  expect(asked.at(-1)!.messages.at(-1)!.content).toContain('Go on with something else')
})

test('a model that waits for something may look as often as it sees something new', async () => {
  // More than the 30 requests that the test above allows for a model that gets nowhere.
  const looks = 40
  const again = { deltas: [call('glob', { pattern: '*.part' })] }
  // Each update writes a file named after the number of requests so far, so the next glob finds
  // one more than the last.
  const emit = () => writeFileSync(path.join(folder, `${asked.length}.part`), '')
  const given = [...Array(looks).fill(again), { deltas: [{ content: 'Done' }] }]
  expect((await run(given, { emit })).stopReason).toBe('end_turn')
  expect(JSON.stringify(asked)).not.toContain('something else')
})

// Wrong arguments must not fail the turn: the reason goes back as the result of the call, with the
// place in nested arguments, as in "questions[0].options[0]". The name toString is there because
// every plain object inherits it, so a careless lookup by name would find a function and not
// report that there is no such tool.
test.each([
  ['write', { file_path: '../escaped.md', content: 'x' }, 'Outside the workspace'],
  ['write', { file_path: '/tmp/escaped.md', content: 'x' }, 'Outside the workspace'],
  ['write', { file_path: 'a.md', content: { a: 1 } }, '"content" must be given as string'],
  ['read', { file_path: 'none.md' }, 'No such file: /workspace/none.md'],
  ['AskUserQuestion', {}, '"questions" must be given as array'],
  ['AskUserQuestion', { questions: [] }, 'There is no question'],
  ['AskUserQuestion', { questions: ['How?'] }, '"questions[0]" must be given as object'],
  [
    'AskUserQuestion',
    { questions: [{ question: 'How?', options: ['So'] }] },
    '"questions[0].options[0]" must be given as object',
  ],
  ['toString', {}, 'no tool'],
])('the model hears why %s with %j failed', async (name, args, reason) => {
  await run([{ deltas: [call(name, args)] }, { deltas: [{ content: 'Sorry' }] }])
  expect(asked[1]!.messages.at(-1)!.content).toContain(reason)
})

test('calls without an id, with a repeated name or with broken arguments can be sent back', async () => {
  // Pieces without an id belong together by their index alone.
  const piece = (index: number, name: string, args: string) => ({
    tool_calls: [{ index, function: { name, arguments: args } }],
  })
  // The name glob comes twice for index 0 and must not grow to "globglob"; its arguments join to
  // '{}'. The write for index 1 never gets complete arguments.
  const deltas = [
    piece(0, 'glob', '{'),
    piece(0, 'glob', '}'),
    piece(1, 'write', '{"file_path": "a.md", "cont'),
  ]
  await run([{ deltas, finish: 'length' }, { deltas: [{ content: 'Sorry' }] }])
  const [asking, listed, written] = asked[1]!.messages.slice(-3)
  const calls = asking!.tool_calls as Array<{ id: string; function: { arguments: string } }>
  // The broken arguments of write are replaced by an empty object, since the request would
  // otherwise carry text that can't be parsed.
  expect(calls.map((one) => JSON.parse(one.function.arguments))).toEqual([{}, {}])
  // The ids are made up by the agent and must differ, or the results couldn't be told apart.
  expect(new Set(calls.map(({ id }) => id)).size).toBe(2)
  expect([listed, written].map((one) => one!.tool_call_id)).toEqual(calls.map(({ id }) => id))
  expect(listed!.content).not.toContain('no tool')
  // Because the answer ended for its length, the model hears that its call was cut off, not just
  // that an argument is missing.
  expect(written!.content).toMatch(/^Failed.*\n.*cut off/)
})

// Each row ends the first answer in another way, and the pattern tells what reason the sign for
// the retry must give. Where the service names no reason, the text ends right after the statement
// that the answer was interrupted.
test.each([
  [{ finish: '' }, /中断了回答$/],
  [{ isCut: true }, /中断了回答：\S+/],
  [{ error: 'Cannot read content of null' }, /中断了回答：Cannot/],
  [{ error: 'The message exceeds our buffer' }, /中断了回答：The message/],
  [{ finish: 'insufficient_system_resource' }, /中断了回答：insufficient/],
  [{ finish: 'function_call_filter: MALFORMED_FUNCTION_CALL' }, /MALFORMED/],
])('an answer that breaks off with %j goes on where it stopped', async (end, reason) => {
  const signs: Sign[] = []
  const { updates } = await run(
    [
      { deltas: [{ content: 'Half an' }, call('write', { file_path: 'half.md' })], ...end },
      { deltas: [{ content: ' answer' }] },
    ],
    { sign: (sign) => void signs.push(sign) },
  )
  expect(saidIn(updates)).toBe('Half an answer')
  expect(signs.find(({ type }) => type === 'retry')).toMatchObject({
    reason: expect.stringMatching(reason),
  })
  const [partial, hint] = asked[1]!.messages.slice(-2)
  // The begun write call is left out, as it was never carried out and no result could follow it.
  expect(partial).toEqual({ role: 'assistant', content: 'Half an' })
  // The hint comes last, so the second answer continues the text and both join to "Half an
  // answer".
  expect(hint!.content).toMatch(/Go on exactly where/)
})

test('an answer that a filter stops in its middle is over, and nothing is said to be left out', async () => {
  const stopped = { deltas: [{ content: 'Once upon' }], error: 'Content Exists Risk' }
  const tell = vi.fn()
  await expect(run([stopped], { tell })).rejects.toThrow('Content Exists Risk')
  // A retry would show as a second request, for which no answer is scripted.
  expect(asked).toHaveLength(1)
  expect(tell).not.toHaveBeenCalled()
})

test('a call that was begun in vain is the same when it is made, and ends when it is not', async () => {
  // Breaks off within the arguments, when the name of the tool is already known.
  const begun = (id: string) => ({
    deltas: [{ tool_calls: [{ index: 0, id, function: { name: 'glob', arguments: '{"pat' } }] }],
    isCut: true,
  })
  const signs: Sign[] = []
  const sign = (given: Sign) => void signs.push(given)
  const glob = { deltas: [call('glob', { pattern: '*' }, 'c2')] }
  // The call begun as c1 is made in the next answer as c2; the one begun as c3 is followed by text
  // only.
  const { updates } = await run(
    [begun('c1'), glob, begun('c3'), { deltas: [{ content: 'Done' }] }],
    { sign },
  )
  // Keeps both "call" and "no call", and leaves out the signs for the retries.
  const told = signs.filter(({ type }) => type.endsWith('call')) as Array<{
    type: string
    toolCallId: string
  }>
  // One "call" for c1 and c2 together, one for c3, and the "no call" that takes c3 back.
  expect(told.map(({ type }) => type)).toEqual(['call', 'call', 'no call'])
  // The tool call that is really made bears the id under which it was first announced, though the
  // endpoint gave it another.
  expect(updates[0]).toMatchObject({ sessionUpdate: 'tool_call', toolCallId: told[0]!.toolCallId })
  expect(told[2]!.toolCallId).toBe(told[1]!.toolCallId)
})

test('Stop ends the wait for a busy service', async () => {
  const stop = new AbortController()
  // The first sign aborts the turn, so the 200 seconds are never waited out.
  const turn = run([{ retryAfter: 200 }], { signal: stop.signal, sign: () => stop.abort() })
  await expect(turn).rejects.toThrow('aborted')
  expect(asked).toHaveLength(1)
})

/**
 * Fits only updates whose content is a single block of text, so tool calls must be sliced off
 * before.
 */
const saidIn = (updates: AgentUpdate[]) =>
  updates.map(({ content }) => (content as { text: string }).text).join('')

// The key is spread over a part of a list and the next delta. What might be its beginning has to
// be held back until the following text shows whether it is the key.
test('an answer in parts is put together, without the key that the endpoint knows', async () => {
  const parts = [
    { type: 'text', text: 'Your key ' },
    { type: 'text', text: 'is sk-very' },
  ]
  const { updates } = await run([{ deltas: [{ content: parts }, { content: '-secret, ask' }] }])
  expect(saidIn(updates)).toBe('Your key is ***, ask')
})

/**
 * The bytes begin like a PNG while the address claims a JPEG; the last byte tells the pictures
 * apart.
 */
const picture = (byte: number) => {
  const data = Buffer.from([0x89, 0x50, 0x4e, 0x47, byte]).toString('base64')
  return { type: 'image', name: `${byte}.png`, uri: `data:image/jpeg;base64,${data}` }
}
/**
 * What the model must get: the same data under the type that the bytes show.
 */
const shown = ({ uri }: { uri: string }) => ({
  type: 'image_url',
  image_url: { url: uri.replace('jpeg', 'png') },
})

test('the model sees pictures by their bytes, the last ones also later, and reads where files are', async () => {
  // Five pictures lie in the history and four are shown again, so the first must be only named.
  const [old, ...recent] = [1, 2, 3, 4, 5].map(picture)
  const file = { type: 'resource_link', name: 'a/b?.txt', uri: 'data:text/plain,hello' }
  const prompt = [picture(6), file, { type: 'text', text: 'Compare' }]
  await run([{ deltas: [{ content: 'Done' }] }], {
    prompt,
    attachments: await receive(prompt),
    history: [
      { role: 'user', content: 'Look', attachments: [old!, ...recent] },
      { role: 'assistant', content: 'Nice', thought: '', toolCalls: [] },
    ],
  })
  const [before, , now] = asked[0]!.messages
  // The first part of the content is the text, so the pictures start at the second.
  expect(before!.content.slice(1)).toEqual(recent.map(shown))
  expect(before!.content[0].text).toContain('[Attached: /workspace/attachments/1.png]')
  expect(now!.content.slice(1)).toEqual([shown(picture(6))])
  // Characters that don't suit a file name are replaced: "a/b?.txt" is stored as "a_b_.txt".
  expect(now!.content[0].text).toContain('[Attached: /workspace/attachments/a_b_.txt]')
  expect(readFileSync(path.join(folder, 'attachments/a_b_.txt'), 'utf8')).toBe('hello')
})

test('a picture that the user sent is put where a page needs it, and looked at there', async () => {
  const prompt = [picture(7)]
  // Receiving the prompt below has already stored the picture at this place. The copy names its
  // files relative to the workspace, the read by the full path, and both must lead to the same
  // file.
  const copy = { from: 'attachments/7.png', file_path: 'site/logo.png' }
  const file = { file_path: '/workspace/site/logo.png' }
  await run(
    [
      { deltas: [call('copy', copy)] },
      { deltas: [call('read', file)] },
      { deltas: [{ content: 'Done' }] },
    ],
    { prompt, attachments: await receive(prompt) },
  )
  const { content } = asked[2]!.messages.at(-1)!
  // The result of a read can hold a picture as well, behind its text, just like a message of the
  // user.
  expect(content).toEqual([{ type: 'text', text: expect.any(String) }, shown(picture(7))])
})

test.each([
  ['length', 'max_tokens'],
  ['content_filter', 'refusal'],
  ['sensitive', 'refusal'],
])('a model that stops for "%s" ends the turn as "%s"', async (finish, expected) => {
  // These reasons end the turn normally with a stop reason of their own; the promise doesn't
  // reject.
  expect((await run([{ deltas: [{ content: 'x' }], finish }])).stopReason).toBe(expected)
})

// A sentence is searched for in the JSON, then a title in a page, and failing both the whole body
// is given. A status that already opens the title isn't repeated. In the last row the 14
// characters of the key lie across the 500th of the body, and still no piece of it may show.
test.each([
  ['{"error":{"message":"Slow down"}}', '401 Slow down'],
  ['{"message":"Slow down"}', '401 Slow down'],
  ['{"error":"Slow down"}', '401 Slow down'],
  ['Slow down', '401 Slow down'],
  ['<html><title>Slow down</title><p>Please', '401 Slow down'],
  ['<html><title> 401 Slow down </title>', '401 Slow down'],
  [
    `{"error":{"message":{"text":"?"}, "code":1}}`,
    '401 {"error":{"message":{"text":"?"}, "code":1}}',
  ],
  [`Incorrect API key provided: ${KEY}.`, '401 Incorrect API key provided: ***.'],
  [`${'?'.repeat(490)}${KEY}`, `401 ${'?'.repeat(490)}***`],
])('a request that is refused with %s fails the turn with %s', async (refusal, reason) => {
  await expect(run([{ refusal }])).rejects.toThrow(expect.objectContaining({ message: reason }))
})
