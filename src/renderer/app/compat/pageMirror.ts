import { extractToken, extractUserInfo } from './authEntry'

const DEFAULT_TOKEN_TTL_SECONDS = 315_360_000
const USER_IDS = ['userId', 'UserId', 'uid', 'openid', 'OpenId', 'unionid', 'UnionId']

/** Page storage may be full or gone; the sign-in itself is the host's. */
function attempt(change: () => void): void {
  try {
    change()
  } catch {}
}

export const forgetInPage = (...keys: string[]) =>
  attempt(() => keys.forEach((key) => localStorage.removeItem(key)))

const keep = (key: string, value: unknown) =>
  attempt(() => localStorage.setItem(key, JSON.stringify(value)))

function syncUserInfoToLocalStorage(entry?: Record<string, unknown>): void {
  const user = extractUserInfo(entry)
  const id = USER_IDS.map((name) => user?.[name]).find((value) => value != null)
  if (id !== undefined && id !== '') keep('qf_userInfo', { ...user, user_id: String(id) })
}

/** The classic scripts read the sign-in from page storage, where only this copy of it stands. */
export function syncAuthDataToLocalStorage(entry?: Record<string, unknown>): void {
  const token = extractToken(entry)
  if (!token) return forgetInPage('qf_authData', 'qf_userInfo')
  const given = entry?.expire
  const isUsable = typeof given === 'number' && given > 0
  const expire = isUsable ? given : Math.floor(Date.now() / 1000) + DEFAULT_TOKEN_TTL_SECONDS
  keep('qf_authData', { token, expire })
  syncUserInfoToLocalStorage(entry)
}
