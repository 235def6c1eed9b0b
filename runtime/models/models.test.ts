/*
 * Checks how a wanted provider and model are resolved when a service and a model are themselves
 * called default.
 */
import { mkdtempSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createCredentials } from '../credentials'
import { createSettings } from '../settings/settings'
import { createModels } from './models'

const settings = createSettings(mkdtempSync(path.join(os.tmpdir(), 'models-')))
const credentials = createCredentials()
// The services below name this key; without a value for it, opening their models would throw.
credentials.set('KEY', 'sk-1')

/**
 * A name tells which service was picked: service('two', 'same', 'default') calls its second model
 * 'same of two'.
 */
const service = (...models: string[]) => ({
  baseURL: 'https://a.test',
  api: 'openai-completions',
  apiKeyEnv: 'KEY',
  models: models.map((id) => ({ id, name: `${id} of ${models[0]}` })),
})
const set = (ns: string, name: string, value: unknown) =>
  settings.mutate({ ns, ops: [{ op: 'set', path: [name], value }] })
// Both services have 'same', so just the choice of provider tells them apart. 'one' is missing
// from the service called default, so 'default/one' has to be found in a.
set('llm-pi-ai', 'providers', {
  a: service('one', 'same'),
  default: service('two', 'same', 'default'),
})

test.each([
  [undefined, 'same of one'],
  ['a/same', 'same of one'],
  ['default/default', 'default of two'],
  ['default/same', 'same of two'],
  ['default/one', 'one of one'],
  ['a/two', /没有这个模型：two/],
])('%s is the model %s', (wanted, expected) => {
  set('agent-default-model', 'provider', 'a')
  set('agent-default-model', 'model', 'same')
  const models = createModels({ env: {}, offersPractice: false, settings, credentials })
  const [provider, model] = wanted?.split('/') ?? []
  // Kept as a function because toThrow must make the call itself.
  const find = () => models.find(provider && model ? { provider, model } : undefined).model.name
  if (typeof expected === 'string') expect(find()).toBe(expected)
  else expect(find).toThrow(expected)
})
