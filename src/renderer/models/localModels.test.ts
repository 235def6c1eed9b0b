// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { ZuvRuntimeCapability } from '../../shared/push'
import { createLocalModels } from './localModels'

const record = (model: string) => ({ model, label: model, selectionId: `p/${model}` })
const sandbox = {
  listLocalModels: vi.fn(async (): Promise<object[]> => []),
  getZuvRuntimeCapability: vi.fn(async (): Promise<object> => ({ available: true })),
  listCustomProviders: vi.fn(async () => ({ providers: [] as unknown[] })),
  reportBusiness: vi.fn(async () => {}),
}
const capability = (record: object) => record as ZuvRuntimeCapability

beforeEach(() => {
  localStorage.clear()
  Object.assign(window, { api: { sandbox } })
})

test.each([
  [{ available: false, preparing: true, reason: '37 %' }, [], 'preparing', '37 %'],
  [{ available: false }, [], 'host', ''],
  [{ available: true }, [{}], 'nomodel', ''],
  [{ available: true }, [], 'empty', ''],
])('with %o and %o the list is empty because of "%s"', async (state, providers, reason, hint) => {
  sandbox.getZuvRuntimeCapability.mockResolvedValue(state)
  sandbox.listCustomProviders.mockResolvedValue({ providers })
  const models = createLocalModels()
  await models.loadLocalModels()
  const { localModelsStatus, localModelsReason, localPreparingHint } = models.state
  expect([localModelsStatus.value, localModelsReason.value, localPreparingHint.value]).toEqual([
    'unavailable',
    reason,
    hint,
  ])
})

test('a model remembered without its provider is found again', async () => {
  localStorage.setItem('default_model_local', 'b')
  sandbox.listLocalModels.mockResolvedValueOnce([record('a'), record('b')])
  const models = createLocalModels()
  await models.loadLocalModels()
  expect(models.state.localSelectedModel.value).toBe('p/b')
  expect(localStorage.getItem('default_model_local')).toBe('p/b')
})

test('a first model of their own takes the place of the practice model, which nobody chose', async () => {
  const practice = { model: 'a', label: 'Practice', selectionId: 'practice/a' }
  const own = [record('own'), practice]
  const models = createLocalModels()
  const load = async (list: object[]) => {
    sandbox.listLocalModels.mockResolvedValueOnce(list)
    await models.loadLocalModels(true)
    return [models.state.localSelectedModel.value, localStorage.getItem('default_model_local')]
  }
  expect(await load([practice])).toEqual(['practice/a', null])
  models.setLocalSelectedModel('practice/a')
  expect(await load(own)).toEqual(['p/own', 'p/own'])
  models.setLocalSelectedModel('practice/a')
  expect(await load([record('other'), ...own])).toEqual(['practice/a', 'practice/a'])
})

test('calls during a reading lead to one more, and a ready runtime to models', async () => {
  sandbox.listLocalModels.mockClear()
  const models = createLocalModels()
  const first = models.loadLocalModels()
  for (let count = 0; count < 3; count++) void models.loadLocalModels(true)
  await first
  expect(sandbox.listLocalModels).toHaveBeenCalledTimes(2)

  models.followCapability(capability({ preparing: true, reason: 'soon' }))
  expect(models.state.localModelsReason.value).toBe('preparing')
  sandbox.listLocalModels.mockResolvedValueOnce([record('a')])
  models.followCapability(capability({ available: true }))
  await vi.waitFor(() => expect(models.state.localModelsStatus.value).toBe('ready'))
  models.followCapability(capability({ available: false }))
  expect(models.state.localModelsStatus.value).toBe('ready')
})

test('a runtime that becomes ready while its models are read is asked once more', async () => {
  let fail = (_error: Error): void => {}
  sandbox.listLocalModels.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)))
  sandbox.listLocalModels.mockResolvedValueOnce([record('a')])
  const models = createLocalModels()
  const loading = models.loadLocalModels()
  models.followCapability(capability({ available: true }))
  fail(new Error('not started yet'))
  await loading
  expect(models.state.localModelsStatus.value).toBe('ready')
})

test('what was being read as its user left is read anew for the next one', async () => {
  let answer = (_models: object[]): void => {}
  sandbox.listLocalModels.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  sandbox.listLocalModels.mockResolvedValueOnce([record('a')])
  const models = createLocalModels()
  void models.loadLocalModels()
  models.reset()
  const loading = models.loadLocalModels()
  answer([])
  await loading
  expect(models.state.localModelsStatus.value).toBe('ready')
})
