import { beforeEach, expect, it } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import type { FakeShell } from '../../../shell/fake'
import { browserService } from './browserService'

let fake: FakeShell

beforeEach(() => {
  fake = createFakeShell()
  installShell(fake.shell)
})

it('shows a page without a way to the host, and hands new windows to the system', async () => {
  expect(await browserService.open('https://example.com/')).toEqual({ success: true })
  const [window] = fake.windows
  expect(window!.page.getUrl()).toBe('https://example.com/')
  expect(window!.options.bridge).toBeUndefined()
  for (const url of ['http://example.com/next', 'file:///etc/passwd'])
    expect(window!.page.decisions.open(url)).toBe(false)
  expect(fake.calls).toEqual([['openExternal', 'http://example.com/next']])
})

it.each([
  ['http://example.com/', 'Only HTTPS URLs are allowed'],
  ['https://10.0.0.1/', '禁止访问回环 / 私网地址: 10.0.0.1'],
])('refuses %s', async (url, error) => {
  expect(await browserService.open(url)).toEqual({ success: false, error })
  expect(fake.windows).toEqual([])
})
