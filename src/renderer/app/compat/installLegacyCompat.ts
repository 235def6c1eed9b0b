import type { Router } from 'vue-router'
import { legacyEventBus, legacyEvents } from './legacyEventBus'
import { cachedToken, cachedUser, syncAuthData } from './signInSync'
import { signOut } from './signOut'

const SYNC_INTERVAL_MS = 2000

/** However many requests find the sign-in expired at once, the user is led away once. */
function createExpiredSignInReaction(router: Router) {
  let isRunning = false
  return async () => {
    if (isRunning) return
    isRunning = true
    try {
      await signOut({ keepInspiration: true })
      void router.replace({ name: 'login' })
    } finally {
      isRunning = false
    }
  }
}

/** The globals that classic scripts and page share; most are replaced once the classic ones load. */
export function installLegacyCompat(router: Router): void {
  window.Events ??= legacyEvents
  window.EventBus ??= legacyEventBus
  window.AuthUtils = {
    isLoggedIn: () => cachedToken() !== '',
    getAuthToken: cachedToken,
    loadUserInfo: () => cachedUser() ?? null,
  }
  window.__qfUserMenuOnUpdate = () => void window.checkForUpdate?.(true, true)
  window.__qfUserMenuOnLogout = signOut

  const sync = () => syncAuthData(true)
  void syncAuthData(false)
  setInterval(sync, SYNC_INTERVAL_MS)
  window.__qfSyncAuthDataNow = sync

  const events = window.api?.events
  events?.on('auth:login', sync)
  events?.on('user:switched', sync)
  events?.on('auth:expired', createExpiredSignInReaction(router))
}
