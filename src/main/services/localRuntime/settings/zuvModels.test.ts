/*
 * Gives `createZuvModels` fake runtime calls and checks the joined provider list, the cleaning of
 * model fields, and the error for each way in which a request can fail.
 */
import { expect, test, vi } from 'vitest'
import { createZuvModels } from './zuvModels'

const discovery = { settingsNs: 'llm', baseURL: 'https://example.com', api: 'openai-responses' }

test('providers are joined by what the configurable list says of them', async () => {
  // One reply is a bare list and the other is wrapped in an object, so both shapes that
  // `recordsIn` reads are met.
  const replies: Record<string, unknown> = {
    'llm/listConfigurableProviders': [
      { id: 'a', name: 'A', settingsPath: ['providers', 1], declared: true },
      { provider: 'b', displayName: 'B', settingsNs: 'own' },
    ],
    'llm/listProviders': {
      providers: [
        { id: 'c', settingsPath: ['x'] },
        { id: 'a', name: 'Other', settingsNs: 'llm' },
        {},
      ],
      failures: [{ id: 'd' }],
    },
  }
  const { listProviders } = createZuvModels(async (method) => replies[method])
  // 'a' takes only its namespace from the active list, and the 1 in its path becomes '1'. 'c'
  // isn't configurable, so it loses its path, and its id serves as its name. The record without an
  // id is gone.
  expect(await listProviders()).toEqual({
    providers: [
      {
        id: 'a',
        name: 'A',
        configurable: true,
        settingsNs: 'llm',
        settingsPath: ['providers', '1'],
        declared: true,
      },
      { id: 'b', name: 'B', configurable: true, settingsNs: 'own' },
      { id: 'c', name: 'c', configurable: false },
    ],
    failures: [{ id: 'd', message: '未知错误' }],
  })
})

test.each(['llm/listConfigurableProviders', 'llm/listProviders'])(
  'without an answer to %s there is no half list',
  async (broken) => {
    const { listProviders } = createZuvModels(async (method) => {
      if (method === broken) throw new Error('Gone')
      // The other list does come, yet one rejection is enough to fail the whole.
      return [{ id: 'a' }]
    })
    await expect(listProviders()).rejects.toThrow('Gone')
  },
)

test('models come with what is sound of their capabilities', async () => {
  const call = vi.fn(async () => ({
    models: [
      { id: 'a', contextWindow: 10.7, maxTokens: -1, input: ['text', 'image', 'text', 'audio'] },
      { id: 'b', name: 'B', contextWindow: 0.5, inputModalities: ['audio'] },
      { name: 'nameless' },
    ],
  }))
  const { discoverModels } = createZuvModels(call)
  // 10.7 is rounded down to 10, while -1 and 0.5 are below 1 and left out. The second 'text' and
  // the 'audio' go, which leaves 'b' without any `input`.
  expect(await discoverModels({ ...discovery, apiKey: '' })).toEqual([
    { id: 'a', contextWindow: 10, input: ['text', 'image'] },
    { id: 'b', name: 'B' },
  ])
  const { settingsNs, ...request } = discovery
  // The namespace goes beside the request and not within it.
  expect(call).toHaveBeenCalledWith('llm/discoverModels', { settingsNs, request })
})

test('a service that is unknown, late or failing is told apart', async () => {
  // A call that never settles: the unknown protocol must be refused without waiting for it, and
  // the others end by their limit of 1 ms.
  const silent = createZuvModels(() => new Promise(() => {}))
  await expect(silent.discoverModels({ ...discovery, api: 'smtp' })).rejects.toMatchObject({
    code: 'INVALID_PROTOCOL',
  })
  await expect(silent.discoverModels({ ...discovery, timeoutMs: 1 })).rejects.toMatchObject({
    code: 'TIMEOUT',
  })
  const late = silent.catalogModels({ settingsNs: 'llm', provider: 'p', timeoutMs: 1 })
  await expect(late).rejects.toThrow('读取 p 模型目录超时')
  // A rejected call keeps its own message under the general code.
  const failing = createZuvModels(() => Promise.reject(new Error('401')))
  await expect(failing.discoverModels(discovery)).rejects.toMatchObject({
    code: 'RPC_ERROR',
    message: '401',
  })
})
