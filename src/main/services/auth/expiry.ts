import type { ShellWindow } from '../../../shell'
import { setAuthExpiredHandler } from '../http/authExpired'
import { sendPushEvent } from '../ipc/push'
import { reportBusiness } from '../report'
import { removeAuthEntry } from './authStore'

/**
 * The refused sign-in goes at once, so that nothing which the page does about it later can take a new
 * one away.
 */
export function announceExpiredSignIn(getMainWindow: () => ShellWindow | undefined): void {
  setAuthExpiredHandler((source) => {
    removeAuthEntry('qf_authData')
    reportBusiness({ name: 'auth_expired', source: String(source) })
    sendPushEvent(getMainWindow(), 'auth:expired', { source })
  })
}
