import type { Router } from 'vue-router'
import { useUserStore } from '../../account/useUserStore'
import { legacyEventBus, legacyEvents } from './legacyEventBus'
import { syncAuthData } from './signInSync'
import { dropSpindrelUser, signOut } from './signOut'

/** The host has dropped the refused sign-in; by now there may be a new one, which stays. */
async function leaveExpiredSignIn(router: Router): Promise<void> {
  await syncAuthData()
  if (useUserStore().isLoggedIn) return
  await dropSpindrelUser()
  void router.replace({ name: 'login' })
}

/**
 * The globals that classic scripts and page share; most are replaced once the classic ones load.
 * Resolves when the page knows who is signed in.
 */
export function installLegacyCompat(router: Router): Promise<void> {
  const user = useUserStore()
  window.Events ??= legacyEvents
  window.EventBus ??= legacyEventBus
  window.AuthUtils = {
    isLoggedIn: () => user.isLoggedIn,
    getAuthToken: () => user.token,
    loadUserInfo: () => user.userInfo,
  }
  window.__qfUserMenuOnUpdate = () => void window.checkForUpdate?.(true, true)
  window.__qfUserMenuOnLogout = signOut
  window.__qfSyncAuthDataNow = () => syncAuthData()

  const events = window.api?.events
  for (const event of ['auth:login', 'auth:changed', 'user:switched'])
    events?.on(event, () => void syncAuthData())
  events?.on('auth:expired', () => void leaveExpiredSignIn(router))
  return syncAuthData(false)
}
