import { asAuthEntry, buildUserMarker, extractToken, extractUserInfo } from './authEntry'
import { legacyEventBus, legacyEvents } from './legacyEventBus'
import { syncAuthDataToLocalStorage } from './pageMirror'
import { syncSceneSkillsOnReady } from './sceneSkills'

let authDataCache: Record<string, unknown> | undefined
let lastIsLoggedIn = false
let lastUserMarker = ''

export const cachedToken = () => extractToken(authDataCache)
export const cachedUser = () => extractUserInfo(authDataCache)

async function readHost(): Promise<void> {
  try {
    authDataCache = asAuthEntry(await window.api.authStoreGet('qf_authData'))
    syncAuthDataToLocalStorage(authDataCache)
  } catch (error) {
    console.warn('[LegacyCompat] 读取 qf_authData 失败:', error)
    authDataCache = undefined
  }
}

function announceChange(isLoggedIn: boolean, marker: string): void {
  if (!isLoggedIn) {
    if (lastIsLoggedIn) legacyEventBus.emit(legacyEvents.AUTH_LOGOUT)
    return
  }
  const isSwitch = lastIsLoggedIn && lastUserMarker && marker && lastUserMarker !== marker
  if (lastIsLoggedIn && !isSwitch) return
  legacyEventBus.emit(isSwitch ? legacyEvents.USER_SWITCHED : legacyEvents.AUTH_LOGIN)
  syncSceneSkillsOnReady()
}

/** Brings the page's copy of the sign-in up to date with the host's. */
export async function syncAuthData(announce: boolean): Promise<void> {
  if (!window.api?.authStoreGet) return
  await readHost()
  const isLoggedIn = cachedToken() !== ''
  const marker = buildUserMarker(cachedUser())
  if (announce) announceChange(isLoggedIn, marker)
  lastIsLoggedIn = isLoggedIn
  lastUserMarker = marker
}

export function forgetSignIn(): void {
  syncAuthDataToLocalStorage()
  authDataCache = undefined
  lastIsLoggedIn = false
  lastUserMarker = ''
  legacyEventBus.emit(legacyEvents.AUTH_LOGOUT)
}
