import { expect, it } from 'vitest'
import { browserEnvironment } from './browserEnvironment'

const LOCALES = ['C', 'C.utf8', 'POSIX', 'zh_CN', 'zh_CN.utf8']

it.each([
  [{ LANG: 'zh_CN.UTF-8', LC_TERMINAL: 'x' }, {}],
  [{ LANG: 'zh_CN' }, { LC_ALL: 'C.utf8', LANGUAGE: 'zh_CN' }],
  [{ LANG: 'fr_FR.UTF-8' }, { LC_ALL: 'C.utf8', LANGUAGE: 'fr_FR.UTF-8' }],
  [
    { LANG: 'fr_FR.UTF-8', LC_CTYPE: 'zh_CN.UTF-8' },
    { LC_ALL: 'C.utf8', LANGUAGE: 'fr_FR.UTF-8' },
  ],
  [{}, { LC_ALL: 'C.utf8' }],
])('lets the browser read every path on a system with %j', (env, changes) => {
  expect(browserEnvironment(env, 'linux', () => LOCALES)).toEqual({ ...env, ...changes })
})

it('takes what UTF-8 there is', () => {
  expect(browserEnvironment({}, 'linux', () => ['en_US.utf8']).LC_ALL).toBe('en_US.utf8')
  expect(browserEnvironment({}, 'linux', () => []).LC_ALL).toBe('C.utf8')
})
