import type { ShellWindow } from '../../../shell'
import { setAuthExpiredHandler } from '../http/authExpired'
import { sendPushEvent } from '../ipc/push'
import { reportBusiness } from '../report'
import { removeAuthEntry } from './authStore'
import { getCurrentToken } from './signedIn'

/**
 * The refused sign-in goes at once, so that nothing which the page does about it later can take a new
 * one away.
 */
export function announceExpiredSignIn(getMainWindow: () => ShellWindow | undefined): void {
  setAuthExpiredHandler((source, refusedToken) => {
    // A late refusal of a token that was replaced meanwhile says nothing about the new sign-in.
    if (refusedToken !== getCurrentToken()) return
    removeAuthEntry('qf_authData')
    reportBusiness({ name: 'auth_expired', source: String(source) })
    sendPushEvent(getMainWindow(), 'auth:expired', { source })
  })
}
