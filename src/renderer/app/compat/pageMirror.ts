import { pageStore } from '../../classic/storage/pageStore'
import { extractToken, extractUserInfo } from './authEntry'

const DEFAULT_TOKEN_TTL_SECONDS = 315_360_000
const USER_IDS = ['userId', 'UserId', 'uid', 'openid', 'OpenId', 'unionid', 'UnionId']

const keep = (key: string, value: object) => pageStore.write(key, JSON.stringify(value))

function syncUserInfoToLocalStorage(entry?: Record<string, unknown>): void {
  const user = extractUserInfo(entry)
  const id = USER_IDS.map((name) => user?.[name]).find((value) => value != null)
  if (id !== undefined && id !== '') keep('qf_userInfo', { ...user, user_id: String(id) })
}

/** The classic scripts read the sign-in from page storage, where only this copy of it stands. */
export function syncAuthDataToLocalStorage(entry?: Record<string, unknown>): void {
  const token = extractToken(entry)
  if (!token) return pageStore.remove('qf_authData', 'qf_userInfo')
  const given = entry?.expire
  const isUsable = typeof given === 'number' && given > 0
  const expire = isUsable ? given : Math.floor(Date.now() / 1000) + DEFAULT_TOKEN_TTL_SECONDS
  keep('qf_authData', { token, expire })
  syncUserInfoToLocalStorage(entry)
}
