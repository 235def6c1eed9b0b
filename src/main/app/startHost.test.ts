import { readFileSync } from 'node:fs'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { beforeAll, expect, it, vi } from 'vitest'
import { FLAT_METHODS } from '../../shared/flatMethods'
import { SERVICE_DESCRIPTORS } from '../../shared/serviceDescriptors'
import type { FakeShell } from '../../shell/fake'
import { startInFreshHome } from '../../shell/fakeHome'

const CONFIG = readFileSync(path.resolve(import.meta.dirname, '../../../config.json'), 'utf8')

let fake: FakeShell
let pageAddress = ''
/** The channels that exist before the main window's page loads. */
const channels = new Set<string>()

beforeAll(async () => {
  const home = await startInFreshHome({
    'app/config.json': JSON.stringify({ ...JSON.parse(CONFIG), yarrin: { enabled: false } }),
    'app/out/renderer/index.html': '',
  })
  fake = home.fake
  pageAddress = pathToFileURL(home.at('app/out/renderer/index.html')).href
  vi.stubEnv('HOME', home.home)
  const { handle } = fake.shell.channels
  fake.shell.channels.handle = (channel, handler) => {
    channels.add(channel)
    handle(channel, handler)
  }
  const { startHost } = await import('./startHost')
  startHost()
  await vi.waitUntil(() =>
    fake.windows.some(({ options, isVisible }) => options.embeddedViews && isVisible()),
  )
  fake.shell.channels.handle = handle
})

it('has a handler for every request that the bridge can send', () => {
  const described = Object.entries(SERVICE_DESCRIPTORS).flatMap(([namespace, methods]) =>
    methods.map((method) => `${namespace}:${method}`),
  )
  const sent = [...described, ...Object.values(FLAT_METHODS).map(([channel]) => channel)]
  expect(sent.filter((channel) => !channels.has(channel))).toEqual([])
})

it('answers its own page, and nobody else', async () => {
  const page = { url: 'file:///app/out/renderer/index.html' }
  expect(await fake.invoke('config:get', [])).toMatchObject({ captchaAppId: 'local-captcha' })
  for (const frame of [{ url: page.url, parent: page }, { url: 'https://a.example/' }])
    expect(await fake.invoke('config:get', [], frame)).toBeNull()
  expect(fake.sendSync('diag:debugFlagsSync', [], { url: 'https://a.example/' })).toBeNull()
})

it('brings the window to the front when the program is started again', async () => {
  const main = await vi.waitUntil(() => fake.windows.find(({ options }) => options.embeddedViews))
  await vi.waitUntil(() => main.isVisible())
  main.minimize()
  main.actions.length = 0
  fake.emit('second-instance')
  await vi.waitUntil(() => main.actions.includes('focus'))
  expect(main.actions).toEqual(['restore', 'focus'])
})

it('keeps the main window on its page, and opens the web outside or over a secure connection', () => {
  const { decisions } = fake.windows.find(({ options }) => options.embeddedViews)!.page
  expect(decisions.navigate(`${pageAddress}?a=1#/login`)).toBe(true)
  expect(decisions.navigate('file:///etc/hostname')).toBe(false)
  expect(decisions.navigate('https://a.example/')).toBe(false)
  expect(decisions.open('http://b.example/')).toBe(false)
  expect(decisions.open('javascript:alert(1)')).toBe(false)
  expect(decisions.attachView({ url: 'https://c.example/' })).toBe(true)
  expect(decisions.attachView({ url: 'http://c.example/' })).toBe(false)
  const opened = fake.calls.filter(([name]) => name === 'openExternal').map(([, url]) => url)
  expect(opened).toEqual(['https://a.example/', 'http://b.example/'])
})

it('gives the user an address that the system can not open', async () => {
  const { decisions, sent } = fake.windows.find(({ options }) => options.embeddedViews)!.page
  const { shellService } = await import('../services/tasks/shellService')
  vi.spyOn(fake.shell.opener, 'openExternal').mockRejectedValue(new Error('no browser'))
  for (const open of [decisions.open, shellService.openExternal]) {
    sent.length = 0
    void open('https://d.example/')
    const message = '系统无法打开链接，请自行访问 https://d.example/'
    await vi.waitFor(() =>
      expect(sent[0]?.[1]).toEqual({ event: 'sandbox:warning', payload: { message } }),
    )
  }
})

it('puts everything away once before it quits', async () => {
  const { registerDisposers } = await import('../services/ipc/disposers')
  const dispose = vi.fn()
  registerDisposers(dispose)
  expect(fake.emit('before-quit')).toEqual([false])
  await vi.waitUntil(() => fake.calls.some(([name]) => name === 'quit'))
  expect(fake.emit('before-quit')).toEqual([true])
  expect(dispose).toHaveBeenCalledTimes(1)
})
