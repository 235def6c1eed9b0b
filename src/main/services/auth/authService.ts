import { readAuthStore, removeAuthEntry, setAuthEntry, writeAuthStore } from './authStore'
import { emailLogin, getEmailCode, getPhoneCode, phoneLogin, switchRole } from './signIn'

/** The stored sign-in and the ways to get one. `set`, `remove` and `clear` tell whether it was kept. */
export const authService = {
  get: async (key: string): Promise<unknown> => readAuthStore()[key] ?? null,
  set: async (key: string, value: unknown): Promise<boolean> => setAuthEntry(key, value),
  remove: async (key: string): Promise<boolean> => removeAuthEntry(key),
  clear: async (): Promise<boolean> => writeAuthStore({}),
  getPhoneCode,
  getEmailCode,
  phoneLogin,
  emailLogin,
  switchRole,
}
