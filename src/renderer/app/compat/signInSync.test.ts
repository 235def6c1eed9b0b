// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { useUserStore } from '../../account/useUserStore'
import { legacyEventBus } from './legacyEventBus'
import { syncAuthData } from './signInSync'
import { signOut } from './signOut'

let entry: unknown
let record: unknown
const host = {
  authStoreGet: vi.fn(async (key: string) => (key === 'qf_authData' ? entry : record)),
  authStoreRemove: vi.fn(async () => true),
  clearInspirationToken: vi.fn(async () => true),
  installDefaultSkills: vi.fn(async () => {}),
}
const heard: string[] = []
for (const event of ['auth:login', 'auth:logout', 'user:switched'])
  legacyEventBus.on(event, () => heard.push(event))

async function announced(next: unknown): Promise<string[]> {
  entry = next
  heard.length = 0
  await syncAuthData()
  return [...heard]
}
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null')

beforeEach(async () => {
  record = null
  localStorage.clear()
  Object.assign(window, { api: host })
  await signOut()
})

test('each change of the sign-in is announced once', async () => {
  const ann = { token: 'a', userInfo: { userId: 'ann' } }
  expect(await announced(ann)).toEqual(['auth:login'])
  expect(await announced({ ...ann, token: 'renewed' })).toEqual([])
  expect(await announced({ token: 'b', user: { uid: 2 } })).toEqual(['user:switched'])
  expect(await announced(null)).toEqual(['auth:logout'])
})

test.each([{ token: 'c' }, { token: 'c', userInfo: { userId: '', UserId: '42' } }])(
  'nobody is in before it is known who they are: %j',
  async (unknown) => {
    expect(await announced(unknown)).toEqual([])
    expect([useUserStore().isLoggedIn, stored('qf_authData')]).toEqual([false, null])
  },
)

test.each([
  ['a usable expiry', { token: 't', expire: 9, userInfo: { userId: 7 } }, 9, '7'],
  ['a useless expiry', { authToken: 't', expire: -1, Nickname: 'N', uid: 'u' }, 315_360_010, 'u'],
])('page storage holds a copy of an entry with %s', async (_, given, expire, userId) => {
  vi.spyOn(Date, 'now').mockReturnValue(10_000)
  await announced(given)
  expect(stored('qf_authData')).toEqual({ token: 't', expire })
  expect(stored('qf_userInfo')?.user_id).toBe(userId)
})

test('the record of the backend fills the gaps, unless it is somebody else’s', async () => {
  record = { user_id: 7, enterprise_id: 3, username: 'old' }
  await announced({ token: 't', userInfo: { userId: '7', username: 'Ann' } })
  expect(stored('qf_userInfo')).toMatchObject({ user_id: '7', enterprise_id: 3, username: 'Ann' })
  await announced({ token: 't', userInfo: { userId: '8', username: 'Ben' } })
  expect(stored('qf_userInfo')).toEqual({ userId: '8', user_id: '8', username: 'Ben' })
  await announced({ token: 't' })
  expect(useUserStore().userInfo).toEqual(record)
})

test('signing out clears every copy, even when the host fails', async () => {
  await announced({ token: 'a', userInfo: { userId: 'ann' } })
  localStorage.setItem('inspiration_authData', '{}')
  localStorage.setItem('qf_settings', '{"language":"en-US","spindrelUser":{"userId":"x"}}')
  const complain = vi.spyOn(console, 'warn').mockImplementation(() => {})
  host.authStoreRemove.mockRejectedValueOnce(new Error('gone'))

  await signOut({ keepInspiration: true })
  expect(complain).toHaveBeenCalledOnce()
  expect(Object.keys(localStorage).sort()).toEqual(['inspiration_authData', 'qf_settings'])
  expect(stored('qf_settings')).toEqual({ language: 'en-US' })
  await signOut()
  expect(localStorage.getItem('inspiration_authData')).toBeNull()
})
