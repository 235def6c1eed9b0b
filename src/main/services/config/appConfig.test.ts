import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

const REQUIRED = { apiUrl: 'a', kelmUrl: 'k', captchaAppId: 'c', prlRedirectHost: 'p' }

async function startWith(config: object) {
  await startInFreshHome({ 'app/config.json': JSON.stringify(config) })
  return import('./appConfig')
}

it('names the missing keys in their order', async () => {
  const { loadAppConfig } = await startWith({ ...REQUIRED, prlRedirectHost: null, apiUrl: '' })
  expect(loadAppConfig).toThrow('[Config] config.json 缺失必填字段: apiUrl, prlRedirectHost')
})

it('hands on keys that it does not know, and falls back on the version of the package', async () => {
  const { getAppConfig, getAppEnv, getAppVersion } = await startWith({ ...REQUIRED, extra: [1] })
  expect(getAppConfig().extra).toEqual([1])
  expect([getAppEnv(), getAppVersion()]).toEqual(['prod', '9.9.9'])
})

it('marks a test build by its name', async () => {
  const { getAppName } = await startWith({ ...REQUIRED, env: 'test' })
  expect(getAppName()).toBe('CRV设计智能体测试版')
})

it('reads the shipped file of an installed build', async () => {
  const files = { 'app/resources/config.json': JSON.stringify({ ...REQUIRED, version: '2.0' }) }
  const { shell } = await startInFreshHome(files)
  Object.assign(shell, { isPackaged: true })
  expect((await import('./appConfig')).getAppVersion()).toBe('2.0')
})
