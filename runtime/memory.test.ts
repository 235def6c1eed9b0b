/*
 * Runs the built runtime against a fake model server, to check that a conversation outlives a
 * killed process and that a refusal reaches the session intact. A test queues replies in answers
 * before it speaks; the server takes one per request and records the request's body in asked. Both
 * arrays are shared by the tests.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, test } from 'vitest'
import { buildRuntime } from './testing/runtimeChild'
import { connectRuntime } from './testing/runtimeClient'

const runtime = await buildRuntime()

/** What the model says to each request in turn, and what it was asked. */
const answers: Array<object | string> = []
const asked: Array<{ messages: Array<Record<string, any>> }> = []
const endpoint = createServer(async (request, response) => {
  let body = ''
  for await (const chunk of request) body += chunk
  asked.push(JSON.parse(body))
  // An object is sent as one streamed chunk, a string as the body of a 401.
  const delta = answers.shift()!
  if (typeof delta === 'string') return response.writeHead(401).end(delta)
  response.end(`data: ${JSON.stringify({ choices: [{ delta, finish_reason: 'stop' }] })}\n\n`)
}).listen(0, '127.0.0.1')
// The system picks the port, so it can be read only after the server listens.
await once(endpoint, 'listening')
afterAll(() => endpoint.close())
const { port } = endpoint.address() as AddressInfo
const env = { AGENT_MODEL_URL: `http://127.0.0.1:${port}`, AGENT_MODEL: 'vendor/m' }

/**
 * The protocol carries arguments as JSON text inside the JSON, which is why the test parses them
 * again below.
 */
const call = (name: string, args: object) => ({
  tool_calls: [{ index: 0, id: 'c1', function: { name, arguments: JSON.stringify(args) } }],
})

test('a model knows after a crash what it did before', async () => {
  const { home, child, client, session } = await runtime.open({ env })
  const { groups } = await client.call('session/modelCatalog', {})
  expect(groups.flatMap(({ models }) => models)).toEqual([{ id: 'vendor/m', name: 'vendor/m' }])
  const write = { file_path: 'poem.md', content: 'roses' }
  // One turn takes two replies: the first calls the tool, the second follows the tool's result and
  // ends the turn.
  answers.push({ content: 'I will', ...call('write', write) }, { content: 'Done' })
  await session.say('Write a poem')
  // SIGKILL can't be caught, so no closing code runs and just what was already stored can survive.
  child.kill('SIGKILL')
  await once(child, 'exit')

  const again = await connectRuntime((await runtime.start(home, { env })).address)
  answers.push({ content: 'roses' })
  await again.follow(session.sessionId).say('What was in it?')
  // The request before the crash held system, user, tool call and tool result. The last one must
  // begin with those same four, then add 'Done' and the new question.
  const [system, ...past] = asked.at(-1)!.messages
  // Word for word, or its service would not know it again.
  expect([system, ...past.slice(0, 3)]).toEqual(asked.at(-2)!.messages)
  expect(system!.content).toContain(`Your folder is`)
  expect(past).toMatchObject([
    { role: 'user', content: expect.stringMatching(/^Write a poem/) },
    { content: 'I will', tool_calls: [{ function: { name: 'write' } }] },
    { role: 'tool', content: 'Written: poem.md' },
    { role: 'assistant', content: 'Done' },
    { role: 'user', content: expect.stringMatching(/^What was in it\?\n\n\[Now it is/) },
  ])
  expect(JSON.parse(past[1]!.tool_calls[0].function.arguments)).toEqual(write)
  expect(past[2]!.tool_call_id).toBe(past[1]!.tool_calls[0].id)
})

test("a model's refusal keeps its status and its sentence", async () => {
  const { session } = await runtime.open({ env })
  answers.push('{"error":{"message":"Slow down"}}')
  const failure = { message: '401 Slow down', trouble: 'wrong_key' }
  expect(await session.say('Hello')).toEqual({ kind: 'error', failure })
})
