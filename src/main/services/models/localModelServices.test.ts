/*
 * Runs listing, removal and reset against a fake runtime whose settings have a shipped layer and a
 * user layer. Each test opens its own runtime, acts through the exported functions and then checks
 * their answers or the stored values. Hooks placed before the runtime's next call of a kind bring
 * in a competing save or a failure at a chosen moment.
 */
import { expect, test } from 'vitest'
import {
  listLocalModelServices,
  offeredModels,
  removeLocalModel,
  resetLocalProvider,
} from './localModelServices'
import { createFakeModelRuntime } from './testing/fakeModelRuntime'

const models = (...ids: string[]) => ({ models: ids.map((id) => ({ id })) })
const services = (providers: object) => ({ providers })

/** One service of the user's, one that ships with the user's changes, and the built-in one. */
const open = (defaultModel: object = { provider: 'mine', model: 'b' }) =>
  createFakeModelRuntime({
    'llm-pi-ai': {
      base: services({ preset: { displayName: 'Preset', ...models('p', 'q') } }),
      user: services({ mine: models('a', 'b', 'c'), preset: models('q') }),
    },
    'llm-deepseek': { base: models('d') },
    'agent-default-model': { user: { ...defaultModel } },
  })

// The user's list for `preset` replaces the shipped one, hence a count of 1 and not 2. `deepseek`
// has a model but no user changes, so it is listed yet not offered.
test('a service is offered once the user has set it up, and as long as it has models', async () => {
  const { runtime } = open()
  const listed = await listLocalModelServices(runtime)
  expect(listed).toEqual([
    { provider: 'preset', displayName: 'Preset', modelCount: 1, overridden: true, builtin: false },
    { provider: 'mine', displayName: 'mine', modelCount: 3, overridden: true, builtin: false },
    {
      provider: 'deepseek',
      displayName: 'deepseek',
      modelCount: 1,
      overridden: false,
      builtin: true,
    },
  ])
  // `practice` is no listed service, and such models pass the filter untouched.
  const offered = ['mine', 'deepseek', 'practice'].map((provider) => ({ provider }))
  expect(offeredModels(offered, listed)).toEqual([{ provider: 'mine' }, { provider: 'practice' }])
  for (const model of ['a', 'b', 'c']) await removeLocalModel(runtime, { provider: 'mine', model })
  const emptied = await listLocalModelServices(runtime)
  expect(emptied).toContainEqual(expect.objectContaining({ provider: 'mine', modelCount: 0 }))
  expect(offeredModels(offered, emptied)).toEqual([{ provider: 'practice' }])
})

// Taking `a` leaves the default `b` alone. Taking `b` moves it to `q`, since `preset` stands
// before `mine` in the directory.
test('the default model stays while any service lists it, and then moves to the first', async () => {
  const { runtime, valueOf } = open()
  const take = (model: string) => removeLocalModel(runtime, { provider: 'mine', model })
  expect(await take('none')).toEqual({ removed: false, remaining: 3 })
  expect(await take('a')).toEqual({ removed: true, remaining: 2 })
  expect(await take('b')).toEqual({ removed: true, remaining: 1, defaultModelSwitchedTo: 'q' })
  expect(valueOf('agent-default-model')).toEqual({ provider: 'preset', model: 'q' })
})

test('removing a model leaves what was saved in the same moment', async () => {
  const { runtime, mutate, beforeNext, valueOf } = open()

  // The competing save lands between the read and the write of the removal, whose revision is then
  // stale. The second attempt reads four models, takes `a` out and leaves three.
  beforeNext('settings/mutate', () => {
    const value = models('a', 'b', 'c', 'new').models
    const saved = { op: 'set' as const, path: ['providers', 'mine', 'models'], value }
    mutate({ ns: 'llm-pi-ai', ops: [saved], expectedRevision: 1 })
  })
  expect(await removeLocalModel(runtime, { provider: 'mine', model: 'a' })).toEqual({
    removed: true,
    remaining: 3,
  })
  expect(valueOf('llm-pi-ai')).toMatchObject(services({ mine: models('b', 'c', 'new') }))
})

test('a reset brings back what ships, removes what was added, and does nothing twice', async () => {
  const { runtime, valueOf } = open()
  const reset = (provider: string) => resetLocalProvider(runtime, { provider })
  expect(await reset('preset')).toEqual({ reset: true })
  expect(await reset('preset')).toEqual({ reset: false })
  // With `mine` gone its default `b` is no longer listed. `preset` is back to its shipped `p` and
  // `q` by now, so `p` comes first.
  expect(await reset('mine')).toEqual({ reset: true, defaultModelSwitchedTo: 'p' })
  expect(valueOf('llm-pi-ai')).toEqual(
    services({ preset: { displayName: 'Preset', ...models('p', 'q') } }),
  )
  await expect(reset('unknown')).rejects.toThrow('该服务不支持在此操作')
})

test('a default model is not cleared because the services could not be read', async () => {
  const { runtime, beforeNext, valueOf } = open({ provider: 'mine', model: 'c' })
  // The first listing, which finds the service, goes through and only sets up the failure of the
  // second, made by the repair. The directory from the first then still shows that `c` is listed.
  beforeNext('llm/listProviders', () =>
    beforeNext('llm/listProviders', () => {
      throw new Error('no answer')
    }),
  )
  expect(await removeLocalModel(runtime, { provider: 'mine', model: 'a' })).toEqual({
    removed: true,
    remaining: 2,
  })
  expect(valueOf('agent-default-model')).toEqual({ provider: 'mine', model: 'c' })
})
