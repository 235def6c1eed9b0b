/*
 * These tests check how the local runtime talks to models that a user has added, over each
 * supported protocol: answers, tools, pictures, refusals, listings and discovery. Nearly all begin
 * with open, which writes the provider called mine, stores its key and selects its model for a new
 * task. The practice service gives the replies queued by a test and records what it was asked, so
 * both directions can be compared. Runtime, service and settings are shared by all tests, and each
 * open overwrites the provider and key left by the one before.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { buildRuntime, newFolder } from '../../runtime/testing/runtimeChild'
import { CUSTOM_MODEL_PROTOCOLS } from '../../src/shared/customModels'
import type { CustomModelEntry, CustomModelProtocol } from '../../src/shared/customModels'
import type { ModelTrouble } from '../../src/shared/errors/modelTrouble'
import { startModelService } from '../support/modelService'

const { client, home } = await (await buildRuntime()).open()
const service = await startModelService()
afterAll(service.close)

/**
 * The efforts map the program's levels to the words that the service is sent. No test picks a
 * level, and the first one expects the word for low.
 */
const MODEL: CustomModelEntry = {
  id: 'vendor/large',
  contextWindow: 100_000,
  maxTokens: 9000,
  input: ['text'],
  reasoningEfforts: { off: null, low: 'a little', high: 'a lot' },
}

/** What services want back of an answer that used a tool. */
const SENT_BACK: Record<CustomModelProtocol, string> = {
  'openai-completions': '"reasoning_content":"Hm"',
  'openai-responses': '"type":"function_call_output"',
  'anthropic-messages': '"thinking":"Hm","signature":"Signed: Hm"',
}

/** A task whose model is one that the user has added. */
async function open(api: CustomModelProtocol, model: Partial<CustomModelEntry> = {}) {
  // A new folder for each task, so a file found in it was written by that task.
  const cwd = newFolder('task')
  const session = await client.create(cwd)
  const { sessionId } = session
  const entry = { ...MODEL, ...model }
  const value = { baseURL: service.baseURL, api, apiKeyEnv: 'KEY', models: [entry] }
  // Replaces the whole provider, so the protocol or model of an earlier test doesn't linger.
  const ops = [{ op: 'set' as const, path: ['providers', 'mine'], value }]
  await client.call('settings/mutate', { ns: 'llm-pi-ai', ops })
  // Also repairs the key, which one test below leaves empty.
  await client.call('credentials/set', { ref: 'KEY', value: service.key })
  await client.call('session/selectModel', {
    request: { sessionId, provider: 'mine', model: entry.id },
  })
  return { cwd, session }
}

test.each(CUSTOM_MODEL_PROTOCOLS)('a model answers and uses tools by %s', async (api) => {
  const { session, cwd } = await open(api)
  const control = client.listen('control', 'session/control', {})
  const args = { file_path: 'poem.md', content: 'roses' }
  // One reply for each request: the first asks for the tool, and the second, after the tool has
  // run, ends the turn. Usage is given as tokens read and tokens written.
  service.replies.push(
    { thought: 'Hm', text: 'I will. ', call: { name: 'write', args }, usage: [2000, 100] },
    { text: 'It is written', usage: [2500, 50] },
  )
  expect(await session.say('Write a poem')).toEqual({ kind: 'end_turn' })
  // Thought and text are joined in the order in which they were streamed, with nothing put between
  // them.
  expect(session.streamed()).toBe('HmI will. It is written')
  expect(readFileSync(path.join(cwd, 'poem.md'), 'utf8')).toBe('roses')
  // Counts the last request alone: 2500 read and 50 written make 2550. The 2100 of the first are
  // not added, as the second request already repeats that conversation.
  expect(control.at(-1)).toMatchObject({
    value: { pressureTokens: 2550, contextWindow: 100_000 },
  })
  const body = JSON.stringify(service.asked.at(-1)!.body)
  expect(service.asked.at(-1)!.api).toBe(api)
  // The protocols name these fields differently, hence the optional parts: max_tokens or
  // max_output_tokens, effort or reasoning_effort.
  expect(body).toMatch(/"max_(output_)?tokens":9000/)
  expect(body).toMatch(/"(reasoning_)?effort":"a little"/)
  expect(body).toContain(SENT_BACK[api])
  // The instructions with the tools, the request before, and all that was said.
  expect(body.match(/cache_control/g)?.length).toBe(api === 'anthropic-messages' ? 3 : undefined)
})

/**
 * In latin1 the first character is the single byte 0x89; UTF-8 would turn it into two.
 */
const PNG = Buffer.from('\x89PNG 1234', 'latin1').toString('base64')
const picture = { type: 'image', mediaType: 'image/png', name: 'cat.png', data: PNG } as const

test.each(CUSTOM_MODEL_PROTOCOLS)('a model sees pictures by %s only if it can', async (api) => {
  const { session } = await open(api, { input: ['text', 'image'] })
  await session.say('Look', picture)
  expect(JSON.stringify(service.asked.at(-1)!.body)).toContain(PNG)
  // The model here takes text alone, so the prompt is rejected outright and no turn begins.
  const blind = await open(api)
  await expect(blind.session.say('Look', picture)).rejects.toThrow(
    'image prompts were not advertised',
  )
})

test('a sub-agent reads what the user has attached without asking', async () => {
  const { session } = await open('openai-completions')
  // The folder is named by the session and by the receipt id, which must match the brief given to
  // say below.
  const own = path.join(home, 'attachments', session.sessionId, 'brief')
  mkdirSync(own, { recursive: true })
  writeFileSync(path.join(own, 'brief.md'), 'a poster')
  const file = { file_path: path.join(own, 'brief.md') }
  // Both agents take from one queue, so the order is that of the requests: the main agent calls
  // the sub-agent, which reads the file and reports, and then the main agent ends the turn.
  service.replies.push(
    { call: { name: 'task', args: { description: 'Read', prompt: 'Read the brief' } } },
    { call: { name: 'read', args: file } },
    { text: 'It is about a poster' },
    { text: 'Done' },
  )
  await session.say('Read', { type: 'file', receiptId: 'brief' })
  expect(session.events('tool/result')[0]!.data.message.content[0]!.text).toContain('a poster')
})

test('a refusal ends the turn with its status and its words, but without the key', async () => {
  const { session } = await open('anthropic-messages')
  service.replies.push({ refusal: { status: 401, message: 'Slow down' } })
  const failed = (message: string, trouble: ModelTrouble) => ({
    kind: 'error',
    failure: { message, trouble },
  })
  // The trouble follows from the status and not from the words: 401 is a wrong key even when the
  // message says to slow down.
  expect(await session.say('Hello')).toEqual(failed('401 Slow down', 'wrong_key'))
  await client.call('credentials/set', { ref: 'KEY', value: 'sk-of-somebody-else' })
  // The message about the key comes through, but with the key itself replaced by asterisks.
  expect(await session.say('Hello')).toEqual(
    failed('401 Incorrect API key provided: ***', 'wrong_key'),
  )
  await client.call('credentials/set', { ref: 'KEY', value: '' })
  // Without a key the call rejects, unlike the refusals above, which end the turn with a failure.
  await expect(session.say('Hello')).rejects.toThrow('API Key')
})

test('what is known of services tells who can answer, and what the user has set up', async () => {
  // Opened for its settings alone: it makes mine a provider that is set up and selected.
  await open('openai-responses')
  const { providers } = await client.call('llm/listConfigurableProviders', {})
  expect(providers.map(({ id, settingsNs }) => [id, settingsNs])).toEqual([
    ['mine', 'llm-pi-ai'],
    ['deepseek', 'llm-deepseek'],
  ])
  // Gives the providers that can be chosen from, followed by the provider of the default model, or
  // undefined if there is none.
  const offered = async () => {
    const { groups, default: first } = await client.call('session/modelCatalog', {})
    return [groups.map(({ provider }) => provider), first?.provider]
  }
  expect(await offered()).toEqual([['mine', 'practice'], 'mine'])

  const set = (ns: string, path: string[], value: unknown) =>
    client.call('settings/mutate', { ns, ops: [{ op: 'set', path, value }] })
  // Setting something for this provider is enough to have it offered; until then it was merely
  // listed as configurable.
  await set('llm-deepseek', ['displayName'], 'Mine, too')
  await set('agent-default-model', ['provider'], 'deepseek')
  await set('agent-default-model', ['model'], 'deepseek-chat')
  expect(await offered()).toEqual([['mine', 'deepseek', 'practice'], 'deepseek'])

  // No such protocol exists, so mine is reported as a failure and drops out, while the others stay
  // on offer.
  await set('llm-pi-ai', ['providers', 'mine', 'api'], 'smtp')
  expect((await client.call('llm/listProviders', {})).failures).toMatchObject([{ id: 'mine' }])
  expect(await offered()).toEqual([['deepseek', 'practice'], 'deepseek'])
})

test.each(CUSTOM_MODEL_PROTOCOLS)('a service is asked for its models by %s', async (api) => {
  // Address, protocol and key travel with the request, so this works although the test before has
  // left the saved provider unusable.
  const discover = (apiKey: string) => {
    const request = { baseURL: service.baseURL, api, apiKey }
    return client.call('llm/discoverModels', { settingsNs: 'llm-pi-ai', request })
  }
  expect(await discover(service.key)).toEqual({ models: service.models })
  await expect(discover('sk-of-somebody-else')).rejects.toThrow('401 Incorrect')
})
