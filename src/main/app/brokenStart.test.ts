import { readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { startInFreshHome } from '../../shell/fakeHome'

const CONFIG = readFileSync(path.resolve(import.meta.dirname, '../../../config.json'), 'utf8')

it('tells the user and ends when the page application is missing', async () => {
  const home = await startInFreshHome({ 'app/config.json': CONFIG })
  vi.stubEnv('HOME', home.home)
  const { startHost } = await import('./startHost')
  startHost()
  await vi.waitUntil(() => home.fake.calls.some(([name]) => name === 'quit'))
  const [told] = home.fake.calls.filter(([name]) => name === 'errorDialog')
  expect(told?.[2]).toContain('找不到 renderer 入口文件')
  expect(process.exitCode).toBe(1)
  process.exitCode = 0
})
