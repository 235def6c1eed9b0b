import { linkSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, describe, expect, test } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { setAuthEntry } from '../auth/authStore'
import { getChatCacheRoot } from './cachePaths'
import { resolveChatArtifactPath } from './chatArtifactRequest'
import { chatCacheService as cache } from './chatCacheService'

const signIn = (userId?: string) => setAuthEntry('qf_authData', { userInfo: { userId } })

beforeEach(() => {
  const { shell } = createFakeShell()
  mkdirSync(shell.paths.userData, { recursive: true })
  installShell(shell)
  signIn('u1')
})

const base64 = Buffer.from('picture').toString('base64')

test('turns come back to the user who saved them, and a broken file counts as none', async () => {
  const turns = [{ id: 1 }]
  expect(await cache.saveHistory('t', { turns })).toBe(true)
  expect(await cache.loadHistory('t')).toMatchObject({ turns, version: 1 })
  signIn('u2')
  expect(await cache.loadHistory('t')).toBeNull()
  signIn()
  expect(await cache.saveHistory('t', { turns })).toBe(false)
  signIn('u1')
  const folder = path.join(getChatCacheRoot(), 'u1', 't')
  expect(readdirSync(folder)).toEqual(['history.json'])
  writeFileSync(path.join(folder, 'history.json'), '{"turns":[')
  expect(await cache.loadHistory('t')).toBeNull()
  expect(await cache.clearTaskCache('t')).toEqual({ success: true })
  expect(readdirSync(path.dirname(folder))).toEqual([])
})

test('a history is never written in place, where a crash would leave half of it', async () => {
  await cache.saveHistory('t', { turns: [{ id: 1 }] })
  const folder = path.join(getChatCacheRoot(), 'u1', 't')
  // The second name keeps showing the old file, unless that was written over.
  linkSync(path.join(folder, 'history.json'), path.join(folder, 'old.json'))
  await cache.saveHistory('t', { turns: [{ id: 2 }] })
  expect(readFileSync(path.join(folder, 'old.json'), 'utf8')).toContain('"id":1')
  expect(await cache.loadHistory('t')).toMatchObject({ turns: [{ id: 2 }] })
})

describe('a change of a history', () => {
  const change = (after: string, revision: string, turns: object, count = 2) =>
    cache.changeHistory('t', { after, revision, count, turns: { ...turns } })
  const changes = () => path.join(getChatCacheRoot(), 'u1', 't', 'history-changes.jsonl')
  const load = async () => (await cache.loadHistory('t'))?.turns

  beforeEach(() => cache.saveHistory('t', { turns: ['a', 'b', 'c'], revision: 'r1' }))

  test('is read with it, and refused when it is one of another history', async () => {
    expect(await change('r1', 'r2', { 1: 'B' })).toBe(true)
    expect(await change('r1', 'r3', { 1: 'lost' })).toBe(false)
    expect(await change('r2', 'r3', { 2: 'C' }, 3)).toBe(true)
    expect(await load()).toEqual(['a', 'B', 'C'])
    await cache.saveHistory('t', { turns: ['old program'] })
    expect(await change('r3', 'r4', { 0: 'lost' })).toBe(false)
    expect(await load()).toEqual(['old program'])
  })

  test('counts whole or not at all, wherever a kill breaks it off', async () => {
    await change('r1', 'r2', { 1: 'B' })
    const first = readFileSync(changes())
    await change('r2', 'r3', { 0: '图' })
    const both = readFileSync(changes())
    for (let length = 0; length < both.length; length += 7) {
      writeFileSync(changes(), both.subarray(0, length))
      expect(await load()).toEqual(length < first.length ? ['a', 'b', 'c'] : ['a', 'B'])
    }
    // What comes next isn't taken for the rest of the broken line.
    expect(await change('r2', 'r4', { 0: 'A' })).toBe(true)
    expect(await load()).toEqual(['A', 'B'])
  })

  test('that outlived its history, since a kill came between, changes no other', async () => {
    await change('r1', 'r2', { 1: 'B' })
    const outlived = readFileSync(changes())
    await cache.saveHistory('t', { turns: ['new'], revision: 'r5' })
    writeFileSync(changes(), outlived)
    expect(await load()).toEqual(['new'])
    expect(await change('r5', 'r6', { 1: 'newer' })).toBe(true)
    expect(await load()).toEqual(['new', 'newer'])
  })
})

test('an artifact is found under every way of naming it', async () => {
  expect(await cache.saveArtifactFile('t', '/workspace/out/a b.txt', base64)).toBe('out/a b.txt')
  for (const name of ['out/a b.txt', './out/a b.txt', 'agent://out/a b.txt', 'out\\a b.txt'])
    expect(await cache.readArtifactText('t', name)).toBe('picture')
  expect(await cache.readArtifactBinary('t', 'out/a b.txt')).toEqual({ base64, size: 7 })
  expect(await cache.getArtifactTime('t', 'out/a b.txt')).toBeGreaterThan(Date.now() - 60_000)
  expect(await cache.getArtifactTime('t', 'out/b.txt')).toBeNull()
  const address = '/chat-artifact/t/out/a%20b.txt?x=1'
  const file = resolveChatArtifactPath(address, getChatCacheRoot(), 'u1')
  expect(readFileSync(file!, 'utf8')).toBe('picture')
  expect(resolveChatArtifactPath(address, getChatCacheRoot(), '')).toBeUndefined()
})

test('a large artifact holds up nobody while it is written', async () => {
  const film = Buffer.alloc(64 * 1024 * 1024).toString('base64')
  let isWritten = false
  const writing = cache.saveArtifactFile('t', 'film.mp4', film).then(() => (isWritten = true))
  await new Promise((resolve) => setImmediate(resolve))
  expect(isWritten).toBe(false)
  await writing
  expect(await cache.readArtifactBinary('t', 'film.mp4')).toMatchObject({ size: 64 * 1024 * 1024 })
})

test.each([
  ['t', '../../x'],
  ['t', '/workspace/'],
  ['t', ''],
  ['..', 'x'],
])('task %j with the path %j leads nowhere', async (taskId, relPath) => {
  expect(await cache.saveArtifactFile(taskId, relPath, base64)).toBeNull()
  const address = `/chat-artifact/${encodeURIComponent(taskId)}/${encodeURIComponent(relPath)}`
  expect(resolveChatArtifactPath(address, getChatCacheRoot(), 'u1')).toBeUndefined()
})

test('a canvas is kept by its number', async () => {
  for (const id of [0, -3, 2.5, '12'])
    expect(await cache.saveCanvasMeta('t', { id: id as number, title: 'x' })).toBe(false)
  expect(await cache.saveCanvasMeta('t', { id: 12, title: 5 as unknown as string })).toBe(true)
  expect(await cache.loadCanvasMeta('t')).toMatchObject({ id: 12, title: '' })
})
