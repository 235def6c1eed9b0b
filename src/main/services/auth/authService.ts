import { announceAccountLeft } from './accountLeft'
import { clearAuthStore, readAuthStore, removeAuthEntry, setAuthEntry } from './authStore'
import { getCurrentToken } from './signedIn'
import { emailLogin, getEmailCode, getPhoneCode, phoneLogin, switchRole } from './signIn'

/** The page signs its user out by taking the sign-in away. */
function leavingAccount(change: () => boolean): boolean {
  const wasSignedIn = getCurrentToken() !== ''
  const isKept = change()
  if (wasSignedIn && getCurrentToken() === '') announceAccountLeft()
  return isKept
}

/** The stored sign-in and the ways to get one. `set`, `remove` and `clear` tell whether it was kept. */
export const authService = {
  get: async (key: string): Promise<unknown> => readAuthStore()[key] ?? null,
  set: async (key: string, value: unknown): Promise<boolean> => setAuthEntry(key, value),
  remove: async (key: string): Promise<boolean> => leavingAccount(() => removeAuthEntry(key)),
  clear: async (): Promise<boolean> => leavingAccount(clearAuthStore),
  getPhoneCode,
  getEmailCode,
  phoneLogin,
  emailLogin,
  switchRole,
}
