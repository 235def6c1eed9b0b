import { setAuthExpiredHandler } from '../http/authExpired'
import { sendPushEvent } from '../ipc/push'
import { reportBusiness } from '../report'
import { getMainWindow } from './serviceConfig'

/** The page signs the user out; the store is left to it. */
export function announceExpiredSignIn(): void {
  setAuthExpiredHandler((source) => {
    reportBusiness({ name: 'auth_expired', source: String(source) })
    sendPushEvent(getMainWindow(), 'auth:expired', { source })
  })
}
