// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { authUtils as AuthUtils } from './authUtils'

type HttpReply = { status: number; data?: unknown; error?: string }

const now = () => Math.floor(Date.now() / 1000)

/** A page that was just loaded, over a host that keeps `stored` and gives `reply`. */
async function openPage(stored: Record<string, unknown> = {}, reply: HttpReply = { status: 200 }) {
  const httpRequest = vi.fn(async (_request: { url: string; headers: object }) => reply)
  const api = {
    getAppConfig: async () => ({ apiUrl: 'https://backend.test/zobrin' }),
    authStoreGet: async (key: string) => stored[key] ?? null,
    authStoreSet: async (key: string, value: unknown) => Boolean((stored[key] = value)),
    authStoreRemove: async (key: string) => delete stored[key],
    writeLog() {},
    httpRequest,
  }
  const [showToast, emit] = [vi.fn(), vi.fn()]
  Object.assign(window, { api, showToast, EventBus: { emit } })
  vi.resetModules()
  const module = (await import('./authUtils')) as { authUtils: typeof AuthUtils }
  return { utils: module.authUtils, stored, httpRequest, showToast, emit }
}

const signedIn = () => localStorage.setItem('qf_authData', auth('user-token'))
const auth = (token: string, expire = now() + 60) => JSON.stringify({ token, expire })

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'log').mockImplementation(() => {})
})

test('a sign-in that expires this second is gone on both sides', async () => {
  const { utils, stored } = await openPage({ qf_authData: {}, qf_userInfo: {} })
  localStorage.setItem('qf_authData', auth('old', now()))
  expect(utils.isLoggedIn()).toBe(false)
  expect(utils.getAuthToken()).toMatch(/^fakeid-\w{10,}$/)
  expect(localStorage.getItem('qf_authData')).toBeNull()
  expect(Object.keys(stored)).toEqual(['qf_random_id'])
})

test('a page that lost its storage finds its device id again', async () => {
  const first = await openPage()
  await first.utils.hydrateAuthFromStore()
  const device = first.utils.generateFakeId()

  localStorage.clear()
  const second = await openPage(first.stored)
  await second.utils.hydrateAuthFromStore()
  expect(second.utils.generateFakeId()).toBe(device)
})

test('the first request names the token that the host has, whatever page storage still holds', async () => {
  const { utils, httpRequest, emit } = await openPage(
    { qf_authData: { token: 'new' } },
    { status: 401 },
  )
  localStorage.setItem('qf_authData', auth('old'))
  await utils.refreshUserInfoFromServer()
  const { headers } = httpRequest.mock.calls[0]![0]
  expect(headers).toMatchObject({ Authorization: 'new' })
  expect(emit).not.toHaveBeenCalled()
})

test('the stored user record is replaced by a fuller one, never by a reply that names nobody', async () => {
  const entries = { qf_authData: { token: 'kept' }, qf_userInfo: { user_id: 7 } }
  const empty = await openPage(entries, { status: 200, data: { code: 0, data: null } })
  await empty.utils.refreshUserInfoFromServer()
  expect(empty.stored.qf_userInfo).toEqual({ user_id: 7 })

  const record = { user_id: 7, enterprise_id: 3 }
  const full = await openPage(entries, { status: 200, data: { code: 0, data: record } })
  await full.utils.refreshUserInfoFromServer()
  expect(full.stored.qf_userInfo).toEqual(record)
})

test('a record that arrives after somebody else has signed in replaces nothing', async () => {
  const { utils, stored, httpRequest } = await openPage({ qf_authData: { token: 'old' } })
  httpRequest.mockImplementationOnce(async () => {
    Object.assign(stored, { qf_authData: { token: 'new' }, qf_userInfo: { user_id: 8 } })
    return { status: 200, data: { code: 0, data: { user_id: 7 } } }
  })
  await utils.refreshUserInfoFromServer()
  expect(stored.qf_userInfo).toEqual({ user_id: 8 })
})

test('business requests carry the token and give the data of the reply', async () => {
  const { utils, httpRequest } = await openPage({}, { status: 200, data: { code: 0, data: [1] } })
  signedIn()
  const query = { page: 2, filter: '', none: null, name: 'a b' }
  expect(await utils.zobrinRequest('/list?all=1', query, 'GET')).toEqual([1])
  expect(httpRequest.mock.calls[0]![0]).toMatchObject({
    url: 'https://backend.test/zobrin/list?all=1&page=2&name=a%20b',
    headers: { Authorization: 'user-token' },
  })
})

test('a whole reply keeps what stands beside its code', async () => {
  const reply = { code: 0, models: ['a'], data: { models: ['b'] } }
  const { utils } = await openPage({}, { status: 200, data: reply })
  signedIn()
  expect(await utils.zobrinReply('/models', {})).toEqual(reply)
})

const failures: Array<[string, HttpReply, string, string | undefined]> = [
  ['refusal of the backend', { status: 200, data: { code: '0', msg: 'no' } }, 'no', 'no'],
  ['reply without data', { status: 200 }, '请求失败：无响应数据', undefined],
  ['reply without a body', { status: 200, data: '' }, '请求失败：无响应数据', undefined],
  [
    'error of a gateway',
    { status: 500, data: { Response: { Error: { Message: 'down' } } } },
    'down',
    'Tasks：down',
  ],
  [
    'lost network',
    { status: 500, error: 'fetch failed (ENETUNREACH)' },
    'fetch failed (ENETUNREACH)',
    'Tasks：网络连接失败，请检查网络后重试',
  ],
  [
    'late answer',
    { status: 500, error: 'net.request timeout after 15000ms' },
    'net.request timeout after 15000ms',
    'Tasks：请求超时，请稍后重试',
  ],
  ['expired sign-in', { status: 401 }, 'UNAUTHORIZED', undefined],
]
test.each(failures)('a %s is thrown and told once', async (_, reply, message, toast) => {
  const { utils, showToast, emit } = await openPage({}, reply)
  signedIn()
  await expect(utils.zobrinRequest('/tasks', {}, 'POST', false, 'Tasks')).rejects.toThrow(message)
  expect(showToast.mock.calls).toEqual(toast ? [[toast, 'error']] : [])
  expect(emit.mock.calls).toEqual(reply.status === 401 ? [['auth:logout']] : [])
})

test('nothing is sent for nobody', async () => {
  const { utils, httpRequest } = await openPage()
  await expect(utils.zobrinRequest('/tasks')).rejects.toThrow('未登录')
  expect(httpRequest).not.toHaveBeenCalled()
})
