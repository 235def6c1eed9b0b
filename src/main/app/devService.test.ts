import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { startInFreshHome } from '../../shell/fakeHome'

it('switches debug lines on in the file log at once, and for the next start', async () => {
  const { home, at } = await startInFreshHome()
  const { setUpHostLog } = await import('../services/log/setUpHostLog')
  const { hostLog } = await import('../services/log/hostLog')
  const { devService } = await import('./devService')
  const isDebugMode = await devService.getDebugMode()
  const owner = () => ({ deviceId: '', userId: '' })
  setUpHostLog({ logDir: at('data/logs'), isDev: false, isPackaged: false, isDebugMode, owner })
  hostLog.debug('[Test] before')
  await devService.setDebugMode(true)
  hostLog.debug('[Test] after')
  const log = readFileSync(at('data/logs/corvale.log'), 'utf8')
  expect(log).not.toContain('[Test] before')
  expect(log).toContain('[Test] after')

  await startInFreshHome({}, home)
  expect(await (await import('./devService')).devService.getDebugMode()).toBe(true)
})
