import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'

export type UserRecord = Readonly<Record<string, unknown>>

/** Who is signed in. The host decides it; `syncAuthData` keeps this up to date and is the only writer. */
export const useUserStore = defineStore('user', () => {
  const token = ref('')
  const userInfo = shallowRef<UserRecord | null>(null)
  const isLoggedIn = computed(() => token.value !== '')

  function setUser(info: UserRecord | null, newToken = ''): void {
    userInfo.value = info
    token.value = newToken
  }
  return { token, userInfo, isLoggedIn, setUser }
})
