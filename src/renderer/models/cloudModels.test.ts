// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { useSettingsStore } from '../preferences/useSettingsStore'
import { createCloudModels } from './cloudModels'

const list = (...ids: string[]) => ({ models: ids.map((id) => ({ model_id: id, name: id })) })
const backend = vi.fn(async (_path: string): Promise<unknown> => list('a', 'b'))
const reportBusiness = vi.fn(async () => {})
const shown = ({ modelGroups }: ReturnType<typeof createCloudModels>) =>
  modelGroups.value.flatMap(({ items }) => items.map(({ id }) => id))

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  backend.mockClear()
  reportBusiness.mockClear()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  const host = {
    sandbox: { reportBusiness },
    authStoreGet: async () => null,
    authStoreSet: async () => true,
    authStoreRemove: async () => true,
    getLocale: async () => 'zh-CN',
    setLocale: () => {},
  }
  Object.assign(window, { api: host, AuthUtils: { zobrinReply: backend } })
  setActivePinia(createPinia())
})

test('the first model of the list answers until the user chooses, and only that is remembered', async () => {
  const models = createCloudModels()
  await Promise.all([models.load(), models.load(true)])
  await models.load()
  expect(backend).toHaveBeenCalledOnce()
  expect([shown(models), models.selectedModel.value]).toEqual([['a', 'b'], 'a'])
  expect(reportBusiness).toHaveBeenCalledOnce()
  expect(useSettingsStore().model).toBe('a')
  setActivePinia(createPinia())
  backend.mockResolvedValueOnce(list('newer', 'a', 'b'))
  const next = createCloudModels()
  await next.load()
  expect([next.selectedModel.value, useSettingsStore().model]).toEqual(['newer', 'newer'])
  next.setSelectedModel('b')
  setActivePinia(createPinia())
  const again = createCloudModels()
  await again.load()
  expect([again.selectedModel.value, useSettingsStore().model]).toEqual(['b', 'b'])
})

test('the next account finds neither the models nor the choice of the last one', async () => {
  const models = createCloudModels()
  await models.load()
  models.setSelectedModel('b')
  useSettingsStore().clearModelCaches()
  let answer = (_reply: unknown) => {}
  backend.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const late = models.load(true)
  models.reset()
  answer(list('of the last account'))
  await late
  expect(shown(models)).toEqual([])
  await models.load()
  expect(models.selectedModel.value).toBe('a')
})

test('an empty list is asked for once more, and no oftener', async () => {
  vi.useFakeTimers()
  backend.mockResolvedValue({ code: 0, models: [] })
  await createCloudModels().load()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(backend).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
  backend.mockResolvedValue(list('a', 'b'))
})

test('announced models complete what the backend knows, or stand in for it', async () => {
  const models = createCloudModels()
  const announced = [{ id: 'a', name: 'A', maxAllowedSize: '64000' }, { id: 'a' }, null, { id: 7 }]
  await models.applyAnnounced(announced)
  expect(models.modelGroups.value[0]!.items[0]).toMatchObject({ id: 'a', maxAllowedSize: 64000 })
  backend.mockRejectedValueOnce(new Error('away')).mockRejectedValueOnce(new Error('away'))
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  await models.applyAnnounced([{ id: 'c' }])
  expect(shown(models)).toEqual(['c'])
})

test('two models of one id or one name are one', async () => {
  const twice = [
    { model_id: 'a', name: 'Deep' },
    { model_id: 'a', name: 'Other' },
    { model_id: 'b', name: ' Deep ' },
    { model_id: '', name: 'Nameless' },
    { model_id: 'c' },
  ]
  backend.mockResolvedValueOnce({ models: twice })
  const models = createCloudModels()
  await models.load()
  expect(models.modelGroups.value[0]!.items.map(({ label }) => label)).toEqual(['Deep', 'c'])
})
