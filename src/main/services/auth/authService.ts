import { sendToAllWindows } from '../ipc/push'
import { announceAccountLeft, onAccountLeft } from './accountLeft'
import { clearAuthStore, readAuthStore, removeAuthEntry, setAuthEntry } from './authStore'
import { getCurrentToken } from './signedIn'
import { emailLogin, getEmailCode, getPhoneCode, phoneLogin, switchRole } from './signIn'

const SIGN_IN_KEYS = ['qf_authData', 'qf_userInfo']

/** The pocket's own sign-in outlives an expired one of the same user, and is nothing for the next. */
onAccountLeft(() => void removeAuthEntry('inspiration_authData'))

/** A change that the page asks for. It signs its user out by taking the sign-in away. */
function changing(change: () => boolean, key?: string): boolean {
  const token = getCurrentToken()
  const isKept = change()
  if (token && !getCurrentToken()) {
    // The next user must not be taken for this one. After an expiry the record stays.
    removeAuthEntry('qf_userInfo')
    announceAccountLeft()
  }
  if (!key || SIGN_IN_KEYS.includes(key)) sendToAllWindows('auth:changed', null)
  return isKept
}

/** The stored sign-in and the ways to get one. `set`, `remove` and `clear` tell whether it was kept. */
export const authService = {
  get: async (key: string): Promise<unknown> => readAuthStore()[key] ?? null,
  set: async (key: string, value: unknown): Promise<boolean> =>
    changing(() => setAuthEntry(key, value), key),
  remove: async (key: string): Promise<boolean> => changing(() => removeAuthEntry(key), key),
  clear: async (): Promise<boolean> => changing(clearAuthStore),
  getPhoneCode,
  getEmailCode,
  phoneLogin,
  emailLogin,
  switchRole,
}
