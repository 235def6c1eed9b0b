/*
 * Runs the settings of the user's model services against a fake runtime and a real vault file in a
 * temporary folder. The tests look at both stores after each kind of change, since a save or
 * removal touches the settings first and the key second, and may fail between the two. open builds
 * the whole set from given settings layers; the fake starts at revision 1, and a successful write
 * raises it by one.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeShell } from '../../../shell/fake'
import { createCustomModelSettings } from './customModelSettings'
import { createCustomModelVault } from './customModelVault'
import { publicModelNetwork } from './modelNetwork'
import { createFakeModelRuntime } from './testing/fakeModelRuntime'

/**
 * The name derived from the route 'my-models': upper case, with the hyphen turned into an
 * underscore.
 */
const REF = 'CORVALE_MODEL_MY_MODELS_API_KEY'
/**
 * Blanks around the address, the key and the ids are there to be trimmed, and the empty display
 * name to be replaced by the route.
 */
const REQUEST = {
  route: 'my-models',
  displayName: '',
  baseURL: ' https://models.example/v1 ',
  api: 'openai-completions',
  models: [{ id: ' large ', name: ' Large ' }, { id: 'small' }],
  apiKey: ' sk-secret ',
  isNew: true,
  expectedRevision: 1,
}

let folder: string
let filename: string
// The vault file doesn't exist at first, which the vault reads as holding no keys.
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'models-'))
  filename = path.join(folder, 'vault.json')
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * Without layers there are no user services yet. The address check is replaced by one that passes,
 * so no test here covers a refused address.
 */
function open(layers?: Parameters<typeof createFakeModelRuntime>[0]) {
  const fake = createFakeModelRuntime(layers)
  const vault = createCustomModelVault({ filename, encryption: createFakeShell().shell.secrets })
  const invalidate = vi.fn()
  const settings = createCustomModelSettings({
    getRuntime: async () => fake.runtime,
    vault,
    network: { ...publicModelNetwork, validateUrl: async () => {} },
    invalidate,
  })
  return { ...fake, vault, settings, invalidate }
}

/** A service that was added before. */
const STORED = {
  displayName: 'Mine',
  baseURL: 'https://old.example',
  api: 'openai-completions',
  apiKeyEnv: REF,
  models: [{ id: 'large', name: 'Large', contextWindow: 9, compat: { store: false } }],
  headers: { a: 'b' },
}
/**
 * Puts the services in the user layer, which makes them removable.
 */
const added = (providers: object = { 'my-models': STORED }) => ({
  'llm-pi-ai': { user: { providers } },
})

test('a new service is kept in the settings, and its key in the vault alone', async () => {
  const { settings, vault, valueOf, invalidate } = open()
  // The fake starts at revision 1, which the request expects, so the write gives 2.
  expect(await settings.save(REQUEST)).toEqual({ revision: 2, credentialsApplied: true })
  // The settings hold the name of the key, never the key itself.
  expect(valueOf('llm-pi-ai')).toEqual({
    providers: {
      'my-models': {
        displayName: 'my-models',
        baseURL: 'https://models.example/v1',
        api: 'openai-completions',
        models: [{ id: 'large', name: 'Large' }, { id: 'small' }],
        apiKeyEnv: REF,
      },
    },
  })
  expect(await vault.snapshot()).toEqual({ [REF]: 'sk-secret' })
  expect(invalidate).toHaveBeenCalledTimes(1)
  // The route 'deepseek' is taken although it isn't among the user's services: the runtime's
  // directory lists it.
  expect(await settings.list()).toMatchObject({
    revision: 2,
    secureStorageAvailable: true,
    takenRoutes: ['my-models', 'deepseek'],
    providers: [{ route: 'my-models', credentialConfigured: true, removable: true }],
  })
})

const LEVELS = { high: 'high' }
// Most cases fail in checkSaveRequest. The blank key, 'deepseek' and 'taken' pass it and are
// refused later, once the current services have been read. The route 'constructor' has valid
// letters, but looking it up in a plain object would find an inherited member.
test.each([
  [{ route: 'Mine' }, '标识应为小写字母、数字及连字符'],
  [{ route: 'a--b' }, '标识应为小写字母、数字及连字符'],
  [{ route: 'constructor' }, '标识应为小写字母、数字及连字符'],
  [{ route: 'a'.repeat(81) }, '标识应为小写字母、数字及连字符'],
  [{ expectedRevision: null }, '配置版本无效'],
  [{ apiKey: 'k'.repeat(8193) }, 'API Key 格式无效'],
  [{ apiKey: 'two\nlines' }, 'API Key 格式无效'],
  [{ apiKey: ' ' }, '首次添加模型请填写 API Key'],
  [{ api: 'soap' }, '不支持的 API 协议'],
  [{ displayName: 'n'.repeat(257) }, '模型字段无效'],
  [{ models: [] }, '请添加 1 至 256 个模型'],
  [{ models: [{ id: 'a' }, { id: ' a ' }] }, '模型 ID 不能为空或重复'],
  [{ models: [{ id: 'a\tb' }] }, '模型 ID 不能为空或重复'],
  [{ models: [{ id: 'a', contextWindow: 1.5 }] }, '模型容量必须为正整数'],
  [{ models: [{ id: 'a', contextWindow: 1, maxTokens: 2 }] }, '输出上限不能大于上下文容量'],
  [{ models: [{ id: 'a', input: ['image'] }] }, '输入类型只支持文本和图片'],
  [{ models: [{ id: 'a', reasoningEfforts: { off: null } }] }, '推理强度配置无效'],
  [{ models: [{ id: 'a', reasoningEfforts: { ...LEVELS, low: null } }] }, '推理强度配置无效'],
  [{ models: [{ id: 'a', reasoningEfforts: { ...LEVELS, huge: 'x' } }] }, '推理强度配置无效'],
  [{ route: 'deepseek' }, '不能覆盖内置模型'],
  [{ route: 'taken' }, '该标识已存在'],
])('a save with %j is refused: %s', async (fields, text) => {
  const { settings, vault, valueOf } = open(added({ taken: STORED }))
  const before = valueOf('llm-pi-ai')
  await expect(settings.save({ ...REQUEST, ...fields } as typeof REQUEST)).rejects.toThrow(text)
  // A refusal has to come before the first write, so both stores are compared with their state
  // before.
  expect(valueOf('llm-pi-ai')).toEqual(before)
  expect(await vault.snapshot()).toEqual({})
})

// The stored model has contextWindow 9 and compat. The page knows contextWindow and left it out,
// so it goes; it doesn't know compat, so that stays.
test('an edit keeps what the page does not know, and drops what it left out', async () => {
  const { settings, valueOf } = open(added())
  const off = { off: null, high: 'high' }
  const models = [{ id: 'large', name: 'Larger', reasoningEfforts: off }]
  // An empty key is accepted here because the stored service already names one.
  await settings.save({ ...REQUEST, models, apiKey: '', isNew: false })
  expect(valueOf('llm-pi-ai')).toMatchObject({
    providers: { 'my-models': { apiKeyEnv: REF, headers: { a: 'b' } } },
  })
  const { providers } = valueOf('llm-pi-ai') as { providers: Record<string, typeof STORED> }
  expect(providers['my-models']!.models).toEqual([
    { id: 'large', name: 'Larger', reasoningEfforts: off, compat: { store: false } },
  ])
})

// The vault holds 'old' while the request brings another key, so a key written before the conflict
// is noticed would show.
test('an outdated change says so, and alters neither the settings nor the keys', async () => {
  const { settings, vault, valueOf } = open(added())
  await vault.set(REF, 'old')
  // The settings stand at revision 1, so 0 is out of date.
  const outdated = { ...REQUEST, isNew: false, expectedRevision: 0 }
  await expect(settings.save(outdated)).rejects.toThrow('冲突')
  await expect(settings.remove(outdated)).rejects.toThrow('冲突')
  expect(valueOf('llm-pi-ai')).toEqual({ providers: { 'my-models': STORED } })
  expect(await vault.get(REF)).toBe('old')
})

test('a key that could not be stored is told, and stored by another try', async () => {
  const { settings, vault } = open()
  // The vault reads its file before it changes anything, so a damaged file makes storing the key
  // fail after the settings have been written.
  writeFileSync(filename, 'damaged')
  const saved = await settings.save(REQUEST)
  // Revision 2 shows that the service itself was saved.
  expect(saved).toMatchObject({ revision: 2, credentialsApplied: false })
  expect(saved.message).toContain('请重试凭据')
  const retry = { route: REQUEST.route, apiKey: 'sk-secret' }
  await expect(settings.retryCredential(retry)).rejects.toThrow('凭据保存或同步失败')
  // Without the damaged file the vault starts empty, and the same request succeeds.
  rmSync(filename)
  await settings.retryCredential(retry)
  expect(await vault.get(REF)).toBe('sk-secret')
})

// A retry without a key deletes the key of a service that isn't found. If a failed read passed for
// an empty list, a good key would be lost.
test('services that can only be half read are not taken for deleted', async () => {
  const { settings, vault, beforeNext } = open(added())
  await vault.set(REF, 'sk-secret')
  for (const method of ['llm/listConfigurableProviders', 'llm/listProviders']) {
    // The failure holds for a single call, so it is set up again before the next one.
    const fail = () =>
      beforeNext(method, () => {
        throw new Error('no answer')
      })
    fail()
    await expect(settings.list()).rejects.toThrow('no answer')
    fail()
    await expect(settings.retryCredential({ route: 'my-models' })).rejects.toThrow('no answer')
  }
  // With both lists readable the service is found, and its key stays.
  await settings.retryCredential({ route: 'my-models' })
  expect(await vault.get(REF)).toBe('sk-secret')
})

// The service 'preset' lies in the base layer, so it can't be removed; 'my-models' lies in the
// user layer alone.
test('a removed service takes its key and the default model with it', async () => {
  const { settings, vault, valueOf } = open({
    'llm-pi-ai': { base: { providers: { preset: STORED } }, user: added()['llm-pi-ai'].user },
    'agent-default-model': { user: { provider: 'my-models', model: 'large' } },
  })
  await vault.set(REF, 'sk-secret')
  const expectedRevision = 1
  // Refused before anything is written, so revision 1 is still right for the removal that follows.
  await expect(settings.remove({ route: 'preset', expectedRevision })).rejects.toThrow('只能删除')
  expect(await settings.remove({ route: 'my-models', expectedRevision })).toEqual({
    revision: 2,
    credentialsApplied: true,
  })
  expect(await vault.snapshot()).toEqual({})
  expect(valueOf('agent-default-model')).toEqual({})
  expect((await settings.list()).providers.map(({ route }) => route)).toEqual(['preset'])
  // A key for a service that is gone is refused, or it would stay in the vault with no owner.
  await expect(settings.retryCredential({ route: 'my-models', apiKey: 'k' })).rejects.toThrow()
})

// The three saves start together. The first takes the settings from 1 to 2, the second still
// expects 1 and fails, and the third expects 2 and gets 3, which also shows that a failure doesn't
// block the queue.
test('changes wait for each other, also for one that fails', async () => {
  const { settings } = open()
  const first = settings.save(REQUEST)
  const outdated = settings.save({ ...REQUEST, route: 'second' })
  const last = settings.save({ ...REQUEST, route: 'third', expectedRevision: 2 })
  await expect(outdated).rejects.toThrow('冲突')
  expect([await first, await last]).toMatchObject([{ revision: 2 }, { revision: 3 }])
})

test('a service without a key or a usable address is not even asked', async () => {
  // The text 'models' can't be parsed as an absolute URL.
  const broken = { ...STORED, baseURL: 'models' }
  const { settings } = open(added({ keyless: STORED, broken }))
  // The stored service names a key, but the vault is empty.
  expect(await settings.probe({ route: 'keyless' })).toEqual({
    ok: false,
    message: '未配置 API Key',
  })
  expect(await settings.probe({ route: 'broken' })).toEqual({
    ok: false,
    message: '模型地址或协议无效',
  })
})
