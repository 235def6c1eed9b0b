import { expect, test, vi } from 'vitest'
import { createZuvSettings } from './zuvSettings'

const ops = [{ op: 'set' as const, path: ['a'], value: 1 }]

/** A runtime whose settings have changed each time that they are read; writes fail in turn as given. */
function fakeRuntime(...failures: string[]) {
  let revision = 0
  const writes: object[] = []
  const call = vi.fn(async (method: string, args: object): Promise<unknown> => {
    if (method === 'settings/describe')
      return { namespaces: [{ ns: 'llm', revision: ++revision }, {}] }
    writes.push(args)
    const failure = failures.shift()
    if (failure) throw new Error(failure)
    return { revision: 9, values: { a: 1 } }
  })
  return { settings: createZuvSettings(call), writes, call }
}

test('a change names the revision that it replaces, and is sent again after a conflict', async () => {
  const { settings, writes } = fakeRuntime('Revision CONFLICT')
  const changed = await settings.mutate({ ns: 'llm', ops })
  expect(changed).toMatchObject({ ns: 'llm', revision: 9, value: { a: 1 }, autoGenerate: false })
  expect(writes).toEqual([
    { ns: 'llm', ops, expectedRevision: 1 },
    { ns: 'llm', ops, expectedRevision: 2 },
  ])
  await settings.mutate({ ns: 'new', ops })
  expect(writes.at(-1)).toEqual({ ns: 'new', ops })
})

test.each([
  [['no such path'], {}, 'RPC_ERROR', 'no such path'],
  [['conflict'], { retryOnConflict: false }, 'CONFLICT', '配置已修改，请刷新后重试'],
  [['conflict', 'gone'], {}, 'CONFLICT', '设置冲突（重读后仍失败）：gone'],
])('a change that fails with %j and %j is a %s', async (failures, options, code, message) => {
  const { settings } = fakeRuntime(...failures)
  const change = settings.mutate({ ns: 'llm', ops, expectedRevision: 0, ...options })
  await expect(change).rejects.toMatchObject({ name: 'ZuvSettingsError', code, message })
})

test('settings without any namespace are a failure', async () => {
  const { describe } = createZuvSettings(async () => ({ namespaces: [] }))
  await expect(describe()).rejects.toMatchObject({ code: 'RPC_ERROR' })
})

test('credentials go by the names of variables', async () => {
  const call = vi.fn(async () => ({ KEY: { configured: true } }))
  const settings = createZuvSettings(call)
  expect(await settings.describeCredentials(['env:', ''])).toEqual([])
  await expect(settings.setCredential('my-key', 'x')).rejects.toMatchObject({ code: 'INVALID_REF' })
  expect(call).not.toHaveBeenCalled()
  expect(await settings.describeCredentials(['env:KEY', 'toString'])).toEqual([
    { ref: 'KEY', configured: true },
    { ref: 'toString', configured: false },
  ])
  await settings.setCredential('env:KEY', 'x')
  expect(call).toHaveBeenLastCalledWith('credentials/set', { ref: 'KEY', value: 'x' })
})
