import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, it, vi } from 'vitest'
import type { RoleItem } from '../../../shared/auth'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import type { FakeWindow } from '../../../shell/fakeWindow'
import { setMainLocale } from '../config/hostLocale'
import { markAuthExpired } from '../http/authExpired'
import { replyJson, startReplyServer } from '../http/testing/replyServer'
import { reportBusiness } from '../report'
import { onAccountLeft } from './accountLeft'
import { setAuthServiceConfig } from './authConfig'
import { authService } from './authService'
import { readAuthStore, setAuthEntry } from './authStore'
import { announceExpiredSignIn } from './expiry'
import { resumeLogin } from './persistLogin'
import { getCurrentUserId, getCurrentUserRecord } from './signedIn'
import { emailLogin, getPhoneCode, phoneLogin, switchRole } from './signIn'

vi.mock('../report', () => ({ reportBusiness: vi.fn(), reportRequest: vi.fn() }))

const NO_ROLE = '该手机号暂无可用的登录身份，请联系管理员确认后重试'
const PHONE = { Phone: '13800000001', PhoneCode: '123456', Source: 'page' }

const role = (UserId: string, CorpCode: string | number = 1001) =>
  ({ UserId, CorpCode, UserName: `name ${UserId}`, SchoolName: 'School', RoleId: 2 }) as RoleItem

type Body = Record<string, any>
type Reply = object | ((body: Body) => object | Promise<object>)

let userData: string
let window: FakeWindow

beforeEach(() => {
  vi.mocked(reportBusiness).mockClear()
  const fake = createFakeShell()
  userData = fake.shell.paths.userData
  mkdirSync(userData, { recursive: true })
  installShell(fake.shell)
  fake.shell.windows.create({ title: '', width: 1, height: 1 })
  window = fake.windows[0]!
  setMainLocale('zh-CN')
})

/** Returns to the client with a code, as after any successful step. */
const redirect = (query: (state: string) => string) => (body: Body) => ({
  redirect_url: `https://client/back?${query(body.state)}`,
})

/** A gateway that signs everybody in, but for the replies given here. */
async function startGateway(replies: Record<string, Reply> = {}) {
  const all: Record<string, Reply> = {
    '/oauth2/phone_code': {},
    '/oauth2/login': redirect((state) => `code=c&state=${state}`),
    '/login/token': { Response: { Token: 'the-token', RoleList: [role('u1')] } },
    '/zobrin/token/v1/userinfo': {
      code: 0,
      data: { user_id: 7, username: 'Ada', avatar: 'a.png' },
    },
    ...replies,
  }
  const server = await startReplyServer(async ({ url, body }, response) => {
    const reply = all[url]
    if (!reply) return void response.writeHead(500).end()
    replyJson(response, typeof reply === 'function' ? await reply(JSON.parse(body)) : reply)
  })
  setAuthServiceConfig({
    apiUrl: `${server.origin}/zobrin`,
    kelmUrl: `${server.origin}/zobrin/`,
    crvDesktopClientId: ' desktop ',
    loginSchoolCode: '1001',
  })
  return {
    set: (path: string, reply?: Reply) => void (all[path] = reply as Reply),
    asked: (path: string) =>
      server.seen.filter(({ url }) => url === path).map(({ body }) => JSON.parse(body) as Body),
  }
}

it('signs in: token and user are stored before the page hears of it', async () => {
  const gateway = await startGateway()
  expect(await phoneLogin(PHONE)).toMatchObject({ Token: 'the-token' })
  expect(gateway.asked('/oauth2/login')).toEqual([
    {
      response_type: 'code',
      no_redirect: true,
      client_id: 'desktop',
      grant_type: 'phone',
      state: expect.stringMatching(/^[0-9a-f]{64}$/),
      phone: '13800000001',
      phone_code: '123456',
      corp_code: '1001',
    },
  ])
  expect(readAuthStore()).toMatchObject({
    qf_authData: {
      token: 'the-token',
      userInfo: { userId: '7', Nickname: 'Ada', avatarUrl: 'a.png' },
    },
    qf_userInfo: { user_id: 7, username: 'Ada' },
  })
  expect(window.page.sent).toEqual([['push:event', { event: 'auth:login', payload: null }]])
  const report = { name: 'login', status: 'success', role_count: 1 }
  expect(reportBusiness).toHaveBeenCalledExactlyOnceWith(report)
})

it('signs in without the user record, by what the identity says', async () => {
  await startGateway({ '/zobrin/token/v1/userinfo': { code: '0', data: { user_id: 7 } } })
  await phoneLogin(PHONE)
  const { qf_authData: auth, qf_userInfo: record } = readAuthStore()
  expect(auth).toMatchObject({
    userInfo: { userId: 'u1', username: 'name u1', schoolCode: '1001' },
  })
  expect(record).toBeUndefined()
})

it.each<[what: string, replies: Record<string, Reply>, message: string, kind: string]>([
  ['a wrong code', { '/oauth2/login': { msg: '验证码错误' } }, '验证码错误', 'code_error'],
  ['no identity', { '/oauth2/login': { error: 'x: 没有可用的身份' } }, NO_ROLE, 'not_whitelist'],
  ['no address', { '/oauth2/login': {} }, '手机号登录失败：服务端未返回重定向地址', 'unknown'],
  [
    'the answer to another sign-in',
    { '/oauth2/login': redirect(() => 'code=c&state=other') },
    '手机号登录失败：state 校验不通过，请重试',
    'unknown',
  ],
  [
    'a refusal in the address',
    { '/oauth2/login': redirect((state) => `error=e&error_description=closed&state=${state}`) },
    '手机号登录失败：closed',
    'unknown',
  ],
  [
    'a refused exchange',
    { '/login/token': { Response: { Error: { Message: '网络' } } } },
    '网络',
    'network',
  ],
  [
    'a token of another school',
    { '/login/token': { Token: 't', RoleList: [role('u', 2)] } },
    NO_ROLE,
    'not_whitelist',
  ],
  ['a reply without token', { '/login/token': {} }, '登录失败：未返回有效登录凭证', 'unknown'],
])('tells the user of %s and stays signed out', async (_, replies, message, kind) => {
  await startGateway(replies)
  await expect(phoneLogin(PHONE)).rejects.toThrow(message)
  expect(readAuthStore()).toEqual({})
  expect(window.page.sent).toEqual([])
  const report = { name: 'login_fail', stage: 'phone_login', error_type: kind, error: message }
  expect(reportBusiness).toHaveBeenCalledExactlyOnceWith(report)
})

it('is no sign-in when the token could not be kept', async () => {
  await startGateway()
  rmSync(userData, { recursive: true })
  writeFileSync(userData, 'no folder')
  await expect(phoneLogin(PHONE)).rejects.toThrow('登录失败：无法保存登录凭证')
  expect(window.page.sent).toEqual([])
  expect(vi.mocked(reportBusiness).mock.calls.map(([event]) => event.name)).toEqual(['login_fail'])
})

const SELECT = '/oauth2/login/select_role'

/** A sign-in that waits for the choice between u1, u2 and an identity of another school. */
async function startChoice() {
  let state = ''
  const gateway = await startGateway({
    '/oauth2/login': (body) => {
      state = body.state
      return { login_ticket: 'ticket', role_list: [role('u1'), role('far', '2002'), role('u2')] }
    },
    [SELECT]: () => ({ redirect_url: `https://client/?code=c&state=${state}` }),
    '/login/token': { Token: 'the-token', RoleList: [role('u1'), role('u2')] },
    '/zobrin/token/v1/userinfo': {},
  })
  const reply = await emailLogin({ Email: 'a@b.c', EmailCode: '1' })
  const choose = (UserId: string) => switchRole({ LoginTicket: ' ticket ', UserId })
  return { gateway, reply, choose }
}

it('offers and takes only identities of the own school, each ticket once', async () => {
  const { gateway, reply, choose } = await startChoice()
  expect(reply).toEqual({ LoginTicket: 'ticket', RoleList: [role('u1'), role('u2')] })
  expect(readAuthStore()).toEqual({})

  await expect(choose('far')).rejects.toThrow(NO_ROLE)
  expect(gateway.asked(SELECT)).toEqual([])

  const answer = gateway.asked('/oauth2/login')[0]!.state as string
  gateway.set(SELECT)
  await expect(choose('u2')).rejects.toThrow('选择身份失败（500）')
  gateway.set(SELECT, { redirect_url: `https://client/?code=c&state=${answer}` })
  await choose('u2')
  expect(readAuthStore().qf_authData).toMatchObject({ userInfo: { userId: 'u2' } })
  await expect(choose('u2')).rejects.toThrow('选择身份失败：state 校验不通过，请重试')
  expect(gateway.asked(SELECT)).toHaveLength(2)
})

it('forgets a choice after five minutes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { gateway, choose } = await startChoice()
  vi.advanceTimersByTime(300_001)
  vi.useRealTimers()
  await expect(choose('u1')).rejects.toThrow('state 校验不通过')
  expect(gateway.asked(SELECT)).toEqual([])
})

it('sends codes without a school, but nothing without a client id', async () => {
  const gateway = await startGateway()
  const request = { Phone: '13800000001', Ticket: 't', Randstr: 'r', Source: 'page' }
  setAuthServiceConfig({ loginSchoolCode: '' })
  await getPhoneCode(request)
  await expect(phoneLogin(PHONE)).rejects.toThrow('登录配置缺失，请联系管理员')
  setAuthServiceConfig({ crvDesktopClientId: ' ' })
  await expect(getPhoneCode(request)).rejects.toThrow('crvDesktopClientId')
  expect(gateway.asked('/oauth2/phone_code')).toEqual([
    { client_id: 'desktop', phone: '13800000001', ticket: 't', rand_str: 'r' },
  ])
  expect(gateway.asked('/oauth2/login')).toEqual([])
})

it('puts an account away when its user leaves, not when the sign-in has merely expired', async () => {
  const left = vi.fn()
  onAccountLeft(left)
  announceExpiredSignIn(() => window)
  const user = '/zobrin/token/v1/userinfo'
  const gateway = await startGateway()
  await phoneLogin(PHONE)
  setAuthEntry('inspiration_authData', { token: 'pocket' })
  markAuthExpired('test', 'replaced meanwhile')
  expect(readAuthStore().qf_authData).toBeDefined()
  markAuthExpired('test', 'the-token')
  expect(readAuthStore().qf_authData).toBeUndefined()
  await phoneLogin(PHONE)
  expect(left).not.toHaveBeenCalled()
  expect(readAuthStore().inspiration_authData).toBeDefined()
  gateway.set(user, { code: 0, data: { user_id: 8 } })
  await phoneLogin(PHONE)
  expect(left).toHaveBeenCalledTimes(1)
  expect(readAuthStore().inspiration_authData).toBeUndefined()
  await authService.remove('qf_authData')
  expect(left).toHaveBeenCalledTimes(2)
})

it('takes nobody for the user before, and lets them in once it is known who they are', async () => {
  const left = vi.fn()
  onAccountLeft(left)
  announceExpiredSignIn(() => window)
  const user = '/zobrin/token/v1/userinfo'
  const gateway = await startGateway()
  await phoneLogin(PHONE)
  markAuthExpired('test', 'the-token')
  window.page.sent.length = 0

  gateway.set(user)
  gateway.set('/login/token', { Token: 'second', RoleList: [role('u1'), role('u2')] })
  const second = phoneLogin(PHONE)
  await vi.waitFor(() => expect(gateway.asked(user)).toHaveLength(2))
  expect([getCurrentUserId(), getCurrentUserRecord(), left.mock.calls.length]).toEqual(['', {}, 0])
  const events = () => window.page.sent.map(([, message]) => (message as { event: string }).event)
  await vi.waitFor(() => expect(events()).toContain('auth:userPending'))
  expect(events()).not.toContain('auth:login')

  gateway.set(user, { code: 0, data: { user_id: 8 } })
  await second
  expect([getCurrentUserId(), left.mock.calls.length]).toEqual(['8', 1])
  expect(events().filter((event) => event === 'auth:login')).toHaveLength(1)
  await authService.remove('qf_authData')
  expect(readAuthStore()).toEqual({})
})

it('lets in after a restart whoever was not known yet', async () => {
  await startGateway()
  setAuthEntry('qf_authData', { token: 'the-token', expire: 9 })
  await resumeLogin()
  expect(getCurrentUserId()).toBe('7')
})

it('leaves a new account alone when the record of an overtaken sign-in arrives late', async () => {
  const gateway = await startGateway()
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => (answerLate = resolve))
  gateway.set('/zobrin/token/v1/userinfo', async ({ token }) => {
    if (token === 'the-token') await late
    return { code: 0, data: { user_id: token === 'the-token' ? 7 : 8 } }
  })
  const overtaken = phoneLogin(PHONE)
  await vi.waitFor(() => expect(gateway.asked('/zobrin/token/v1/userinfo')).toHaveLength(1))
  gateway.set('/login/token', { Token: 'newer', RoleList: [role('u2')] })
  await phoneLogin(PHONE)
  answerLate()
  await overtaken
  expect(readAuthStore()).toMatchObject({
    qf_authData: { token: 'newer', userInfo: { userId: '8' } },
    qf_userInfo: { user_id: 8 },
  })
})
