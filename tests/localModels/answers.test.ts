import { readFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { buildRuntime } from '../../runtime/testing/runtimeChild'
import { CUSTOM_MODEL_PROTOCOLS } from '../../src/shared/customModels'
import type { CustomModelEntry, CustomModelProtocol } from '../../src/shared/customModels'
import { startModelService } from '../support/modelService'

const runtime = await buildRuntime()
const service = await startModelService()
afterAll(service.close)

const MODEL: CustomModelEntry = {
  id: 'vendor/large',
  contextWindow: 100_000,
  maxTokens: 9000,
  input: ['text'],
  reasoningEfforts: { off: null, low: 'a little', high: 'a lot' },
}

/** A task whose model is one that the user has added. */
async function open(api: CustomModelProtocol, model: Partial<CustomModelEntry> = {}) {
  const opened = await runtime.open()
  const { client, session } = opened
  const { sessionId } = session
  const entry = { ...MODEL, ...model }
  const value = { baseURL: service.baseURL, api, apiKeyEnv: 'KEY', models: [entry] }
  const ops = [{ op: 'set' as const, path: ['providers', 'mine'], value }]
  await client.call('settings/mutate', { ns: 'llm-pi-ai', ops })
  await client.call('credentials/set', { ref: 'KEY', value: service.key })
  await client.call('session/selectModel', {
    request: { sessionId, provider: 'mine', model: entry.id },
  })
  return opened
}

test.each(CUSTOM_MODEL_PROTOCOLS)('a model answers and uses tools by %s', async (api) => {
  const { client, session, cwd } = await open(api)
  const control = client.listen('control', 'session/control', {})
  const args = { file_path: 'poem.md', content: 'roses' }
  service.replies.push(
    { thought: 'Hm', text: 'I will. ', call: { name: 'write', args }, usage: [2000, 100] },
    { text: 'It is written', usage: [2500, 50] },
  )
  expect(await session.say('Write a poem')).toEqual({ kind: 'end_turn' })
  expect(session.streamed()).toBe('HmI will. It is written')
  expect(readFileSync(path.join(cwd, 'poem.md'), 'utf8')).toBe('roses')
  expect(control.at(-1)).toMatchObject({
    value: { pressureTokens: 2550, contextWindow: 100_000 },
  })
  const body = JSON.stringify(service.asked.at(-1)!.body)
  expect(service.asked.at(-1)!.api).toBe(api)
  expect(body).toMatch(/"max_(output_)?tokens":9000/)
  expect(body).toMatch(/"(reasoning_)?effort":"a little"/)
})
