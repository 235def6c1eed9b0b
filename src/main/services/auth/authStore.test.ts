import { mkdirSync, readFileSync, readdirSync, rmSync, statSync } from 'node:fs'
import { beforeEach, expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

type Home = Awaited<ReturnType<typeof startInFreshHome>>

let home: Home
let store: (typeof import('./authService'))['authService']

async function start(files: Record<string, string> = {}) {
  home = await startInFreshHome(files)
  store = (await import('./authService')).authService
}
beforeEach(() => start())

const content = () => JSON.parse(readFileSync(home.at('data/auth-store.json'), 'utf8'))

it('keeps entries for the owner alone', async () => {
  expect(await store.get('none')).toBeNull()
  expect(await store.set('a', { b: 1 })).toBe(true)
  expect(await store.set('gone', 2)).toBe(true)
  expect(await store.remove('gone')).toBe(true)
  expect(await store.get('a')).toEqual({ b: 1 })
  expect(content()).toEqual({ a: { b: 1 } })
  expect(statSync(home.at('data/auth-store.json')).mode & 0o777).toBe(0o600)
  expect(await store.clear()).toBe(true)
  expect(content()).toEqual({})
})

it('keeps a damaged file aside before it writes a new one', async () => {
  await start({ 'data/auth-store.json': '{"qf_authData":{"tok' })
  expect(await store.get('qf_authData')).toBeNull()
  expect(await store.set('a', 1)).toBe(true)
  expect(content()).toEqual({ a: 1 })
  const aside = readdirSync(home.at('data')).find((name) => name.includes('damaged'))
  expect(readFileSync(home.at(`data/${aside}`), 'utf8')).toBe('{"qf_authData":{"tok')
})

it('overwrites nothing that it could not read, and says so', async () => {
  // A folder in the file's place can't be read, not even by the administrator.
  mkdirSync(home.at('data/auth-store.json/inner'), { recursive: true })
  expect(await store.get('a')).toBeNull()
  expect([await store.set('a', 1), await store.remove('a'), await store.clear()]).toEqual([
    false,
    false,
    false,
  ])
  expect(readdirSync(home.at('data')).filter((name) => name.startsWith('auth'))).toEqual([
    'auth-store.json',
  ])
})

it('answers false when there is no place to write to', async () => {
  rmSync(home.at('data'), { recursive: true })
  home.write('data', 'no folder')
  expect(await store.set('a', 1)).toBe(false)
  expect(await store.clear()).toBe(false)
})
