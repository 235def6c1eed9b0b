import { statSync } from 'node:fs'
import { afterEach, expect, it, vi } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

afterEach(() => void vi.unstubAllEnvs())

it.each([
  ['{"locale":"en"}', '', '', 'en-US'],
  ['{"locale":"fr-FR"}', 'en_US', '', 'zh-CN'],
  ['{}', 'en_US.UTF-8', '', 'zh-CN'],
  ['not json', 'en_US.UTF-8', '', 'en-US'],
  [undefined, 'C', 'en_US.UTF-8', 'zh-CN'],
  [undefined, '', 'en_GB', 'en-US'],
])('with the file %s, LANG %s and LC_ALL %s', async (file, lang, all, expected) => {
  vi.stubEnv('LANG', lang)
  vi.stubEnv('LC_ALL', all)
  await startInFreshHome(file === undefined ? {} : { 'data/app-locale.json': file })
  const { getMainLocale } = await import('./hostLocale')
  expect(getMainLocale()).toBe(expected)
})

it('keeps the choice for the next start, readable by its owner alone', async () => {
  const { home, at } = await startInFreshHome()
  const { setMainLocale } = await import('./hostLocale')
  expect(setMainLocale('EN-gb')).toBe('en-US')
  expect(statSync(at('data/app-locale.json')).mode & 0o777).toBe(0o600)
  await startInFreshHome({}, home)
  expect((await import('./hostLocale')).getMainLocale()).toBe('en-US')
})
