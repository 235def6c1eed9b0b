/*
 * Holds the user and a flag for being signed in, which setUser changes together: null clears the
 * flag, any object sets it.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { UserInfo } from '../../../shared/auth'

export const useUserStore = defineStore('user', () => {
  const userInfo = ref<UserInfo | null>(null)
  const isLoggedIn = ref(false)

  function setUser(info: UserInfo | null): void {
    userInfo.value = info
    isLoggedIn.value = info !== null
  }
  return { userInfo, isLoggedIn, setUser }
})
