import { expect, it } from 'vitest'
import { browserEnvironment } from './browserEnvironment'

it.each([
  ['/home/张三', 'ANSI_X3.4-1968', { LANG: 'zh_CN', LC_ALL: 'C.UTF-8', LANGUAGE: 'zh_CN' }],
  ['/home/张三', 'UTF-8', { LANG: 'zh_CN' }],
  ['/home/zhang', 'ANSI_X3.4-1968', { LANG: 'zh_CN' }],
])('lets the browser read a profile below %s on a system with %s', (home, charset, expected) => {
  const env = browserEnvironment(`${home}/browser`, { LANG: 'zh_CN' }, 'linux', () => charset)
  expect(env).toEqual(expected)
})
