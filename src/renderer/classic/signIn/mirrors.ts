import type { AuthData } from '../../../shared/auth'
import { pageStore } from '../storage/pageStore'
import { hostStore } from './hostStore'

/** The backend's user record as it was sent. */
export type UserRecord = Record<string, any>

export const AUTH_KEY = 'qf_authData'
const USER_KEY = 'qf_userInfo'

export const getCurrentTimestamp = () => Math.floor(Date.now() / 1000)

const isValid = (auth: Partial<AuthData> | null): auth is AuthData =>
  Boolean(auth?.token) && Number(auth?.expire) > getCurrentTimestamp()

/** The page writes both copies anew when the host has changed; until then nobody may read the old ones. */
export function clearAuthData(): void {
  pageStore.remove(AUTH_KEY, USER_KEY)
  hostStore.forget(AUTH_KEY)
  hostStore.forget(USER_KEY)
}

/** Read anew each time, so that a sign-in elsewhere counts at once; an expired one is removed. */
export function loadAuthData(): AuthData | null {
  const text = pageStore.read(AUTH_KEY)
  if (!text) return null
  try {
    const auth = JSON.parse(text) as AuthData | null
    if (isValid(auth)) return auth
  } catch {
    return null
  }
  clearAuthData()
  return null
}

export const isLoggedIn = () => loadAuthData() !== null

export const loadUserInfo = () => pageStore.readJson<UserRecord>(USER_KEY)

/** Comes back to page storage from the host, which tells the page of it. */
export const saveUserInfo = (record: UserRecord) => hostStore.keep(USER_KEY, record)
