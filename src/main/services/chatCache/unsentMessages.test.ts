import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { setAuthEntry } from '../auth/authStore'
import { hostLog } from '../log/hostLog'
import { getChatCacheRoot } from './cachePaths'
import { chatCacheService as cache } from './chatCacheService'

const signIn = (userId: string) => setAuthEntry('qf_authData', { userInfo: { userId } })
let userData: string

beforeEach(() => {
  const { shell } = createFakeShell()
  userData = shell.paths.userData
  mkdirSync(userData, { recursive: true })
  installShell(shell)
  signIn('u1')
})

const message = (id: string, more: object = {}) => ({ id, attachments: [], ...more })

test('a message is kept whole, with files that are gone since, until it is removed', async () => {
  const original = path.join(userData, 'brief.pdf')
  writeFileSync(original, 'brief')
  const attachments = [
    { name: 'a.png', dataUrl: 'data:image/png;base64,eA==' },
    { name: 'brief.pdf', filePath: original },
    { name: 'gone.pdf', filePath: path.join(userData, 'gone.pdf') },
  ]
  expect(await cache.saveUnsentMessage('t', message('2', { attachments, prompt: 'two' }))).toBe(
    true,
  )
  await cache.saveUnsentMessage('t', message('1', { prompt: 'x'.repeat(5_000) }))
  rmSync(original)

  const [first, second] = await cache.loadUnsentMessages('t')
  expect(first).toEqual(message('1', { prompt: 'x'.repeat(5_000) }))
  expect(second).toMatchObject({ prompt: 'two', attachments: [attachments[0], {}, attachments[2]] })
  expect(await readFile(second!.attachments[1]!.filePath!, 'utf8')).toBe('brief')

  // Sent again, it is kept anew in the same place.
  await cache.saveUnsentMessage('t', second!)
  const [, again] = await cache.loadUnsentMessages('t')
  expect(await readFile(again!.attachments[1]!.filePath!, 'utf8')).toBe('brief')
  await cache.removeUnsentMessage('t', '2')
  expect(await cache.loadUnsentMessages('t')).toEqual([first])
  signIn('u2')
  expect(await cache.loadUnsentMessages('t')).toEqual([])
})

test('a message that was only half written is none, and an id leads nowhere else', async () => {
  await cache.saveUnsentMessage('t', message('1'))
  writeFileSync(path.join(getChatCacheRoot(), 'u1/t/unsent/1/message.json'), '{"id":"1","atta')
  expect(await cache.loadUnsentMessages('t')).toEqual([])
  expect(await cache.saveUnsentMessage('t', message('..'))).toBe(false)
  await cache.saveHistory('t', { turns: [] })
  await cache.removeUnsentMessage('t', '..')
  expect(await cache.loadHistory('t')).not.toBeNull()
})

test('what a full disk would not take is there once it has room, as it was last', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const logged = vi.spyOn(hostLog, 'error')
  const disk = path.join(getChatCacheRoot(), 'u1')
  mkdirSync(getChatCacheRoot())
  // A file in place of their folder keeps them out as well.
  writeFileSync(disk, '')
  for (const prompt of ['first', 'last']) {
    expect(await cache.saveUnsentMessage('t', message('1', { prompt }))).toBe(false)
    expect(await cache.saveTaskList('u1', { number: 1, tasks: [prompt] })).toBe(false)
  }
  await cache.saveUnsentMessage('t', message('2'))
  await cache.removeUnsentMessage('t', '2')
  await cache.saveUnsentMessage('deleted', message('3'))
  await cache.clearTaskCache('deleted')
  await vi.advanceTimersByTimeAsync(10_000)
  // Each once, however often it is tried.
  expect(logged).toHaveBeenCalledTimes(4)
  rmSync(disk)
  await vi.waitFor(async () => expect(await cache.loadUnsentMessages('t')).toHaveLength(1))
  await vi.waitFor(async () =>
    expect(await cache.loadNewerTaskLists({})).toEqual({ u1: { number: 1, tasks: ['last'] } }),
  )
  expect(await cache.loadUnsentMessages('t')).toEqual([message('1', { prompt: 'last' })])
  expect(readdirSync(disk).sort()).toEqual(['t', 'tasks.json'])
  vi.useRealTimers()
})

test('only task lists that are newer than those of the page come back', async () => {
  await cache.saveTaskList('u1', { number: 3, tasks: ['a'] })
  await cache.saveTaskList('u2', { number: 3, tasks: ['b'] })
  await cache.saveTaskList('u3', { number: 1, tasks: ['c'] })
  expect(await cache.loadNewerTaskLists({ u1: 2, u2: 3 })).toEqual({
    u1: { number: 3, tasks: ['a'] },
    u3: { number: 1, tasks: ['c'] },
  })
  expect(await cache.saveTaskList('../x', { number: 1, tasks: [] })).toBe(false)
})
