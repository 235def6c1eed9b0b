import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { userIdOf } from './authEntry'
import './pinia'

export type UserRecord = Readonly<Record<string, unknown>>

/**
 * Who is signed in. The host decides it; `syncAuthData` keeps this up to date and is the only
 * writer. The classic scripts read a copy from page storage.
 */
export const useUserStore = defineStore('user', () => {
  /** Empty while nobody is signed in. */
  const token = ref('')
  const userInfo = shallowRef<UserRecord | null>(null)
  const isLoggedIn = computed(() => token.value !== '')
  const userId = computed(() => String(userIdOf(userInfo.value ?? undefined) ?? ''))

  function setUser(info: UserRecord | null, newToken = ''): void {
    // The token first: whatever follows a change of user already asks in their name.
    token.value = newToken
    userInfo.value = info
  }
  return { token, userInfo, userId, isLoggedIn, setUser }
})
